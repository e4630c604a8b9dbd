/** The terminal on which the user is signed in, and the names that are shown for it. */

import { resolveTerminalTag, type TerminalTag } from "./device/terminalTag";
import { sessionListeners } from "./listeners";
import { storedSession, trimmedFields } from "./record";
import { getSession } from "./session";
import type { Session } from "./types";

type SessionTerminal = Pick<
  Session,
  | "branchId"
  | "terminalId"
  | "terminalCode"
  | "terminalTag"
  | "terminalName"
  | "merchantName"
  | "deviceId"
>;

export function setSessionTerminal(
  terminal: SessionTerminal & Pick<Session, "authKey">,
): Session | null {
  const session = storedSession.get();
  if (!session) return null;
  const { branchId, terminalId, terminalCode, terminalTag, terminalName } = terminal;
  const { merchantName, deviceId, authKey } = terminal;
  const changed = {
    ...session,
    ...trimmedFields({ branchId, terminalId, terminalCode, terminalTag, terminalName }),
    ...trimmedFields({ merchantName, deviceId, authKey }),
  };
  storedSession.set(changed);
  sessionListeners.notify();
  return changed;
}

export function getSessionTerminal(): SessionTerminal | null {
  const session = getSession();
  if (!session) return null;
  const { branchId, terminalId, terminalCode, terminalTag, terminalName } = session;
  const { merchantName, deviceId } = session;
  return trimmedFields({
    branchId,
    terminalId,
    terminalCode,
    terminalTag,
    terminalName,
    merchantName,
    deviceId,
  });
}

export function getSessionTag(): TerminalTag {
  return resolveTerminalTag(getSession()?.terminalTag);
}

export function getSessionWelcome(): { merchantName: string; terminalName: string; text: string } {
  const session = getSession();
  const merchantName = session?.merchantName?.trim() || session?.outlet?.trim() || "";
  const terminalName = session?.terminalName?.trim() || session?.terminalCode?.trim() || "";
  const text = [merchantName, terminalName].filter(Boolean).join(" · ");
  return { merchantName, terminalName, text };
}
