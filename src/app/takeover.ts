import { getApiMode } from "../backend/api/apiMode";
import { subscribeTerminalEvents } from "../backend/realtime/eventStreams";
import { matchOwnTerminal } from "../backend/realtime/kick";
import type { SseEvent } from "../backend/realtime/sseParser";
import { logIfItFails } from "../base/failures";
import { tr } from "../base/i18n/lookup";
import type { Unsubscribe } from "../base/listeners";
import { readRecord, readText } from "../base/reading";
import { getBinding } from "../session/binding";
import { revokeKickedSession } from "../session/forcedEnd";
import { setKickNotice } from "../session/kickNotice";
import { getSession } from "../session/session";
import type { Session, TerminalBinding } from "../session/types";

/**
 * Ends the session when another user or device takes over the terminal. Call it after each sign-in:
 * while nobody is signed in, it does nothing. Returns a function that ends this.
 */
export function startTakeoverWatch(): Unsubscribe {
  const doNothing = () => {};
  try {
    if (getApiMode() !== "real") return doNothing;
    const session = getSession();
    const terminalId = readTrimmedText(getBinding()?.terminalId ?? session?.terminalId);
    if (!session || terminalId === "") return doNothing;
    return subscribeTerminalEvents(terminalId, (event) =>
      logIfItFails("process a takeover", () => handleTerminalEvent(event)),
    );
  } catch {
    return doNothing;
  }
}

function handleTerminalEvent(event: SseEvent): void {
  if (!readTrimmedText(event.type).includes("takeover")) return;
  const { forMe, kickedUserId } = isTakeoverForMe(getSession(), getBinding(), event.data);
  if (!forMe || !revokeKickedSession(kickedUserId || undefined)) return;
  setKickNotice(tr("kicked_msg"));
}

/**
 * `forMe`: this device's session ends. `kickedUserId`: the user whose session ends; empty if the
 * event doesn't name them.
 */
type Takeover = { forMe: boolean; kickedUserId: string };

/**
 * Whether a takeover event ends this device's session. In these events `userId` is the terminal's
 * new user; in websocket messages it is the user to sign out.
 */
export function isTakeoverForMe(
  session: Session | null,
  binding: TerminalBinding | null,
  eventData: unknown,
): Takeover {
  if (!session) return { forMe: false, kickedUserId: "" };
  const data = readRecord(eventData);

  if (matchOwnTerminal(data, session, binding) === "elsewhere")
    return { forMe: false, kickedUserId: "" };

  const names = [readTrimmedText(session.userId), readTrimmedText(session.username)];
  const isMe = (name: string) => name !== "" && names.includes(name);
  const kickedUserId = readTrimmedText(data.kickedUserId);
  if (kickedUserId !== "") return { forMe: isMe(kickedUserId), kickedUserId };

  const holder = readTrimmedText(data.userId ?? data.username);
  const holderDevice = readTrimmedText(data.deviceId);
  const ownDevice = readTrimmedText(binding?.deviceId ?? session.deviceId);
  const otherDevice = holderDevice !== "" && ownDevice !== "" && holderDevice !== ownDevice;
  return { forMe: (holder !== "" && !isMe(holder)) || otherDevice, kickedUserId: "" };
}

const readTrimmedText = (value: unknown) => readText(value).trim();
