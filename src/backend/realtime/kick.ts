import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { readRecord, readText } from "../../base/reading";
import { getBinding } from "../../session/binding";
import { revokeKickedSession } from "../../session/forcedEnd";
import { setKickNotice } from "../../session/kickNotice";
import { getSession, logout } from "../../session/session";
import type { Session, TerminalBinding } from "../../session/types";

/** `userId` is whom the backend names, or the empty text. */
export type Kick = { forMe: boolean; userId: string };

/**
 * Whether a message that ends a session means the one on this device: it names the user, or it ends
 * whatever session is on this terminal.
 */
export function readKick(
  payload: unknown,
  session: Session | null,
  binding: TerminalBinding | null,
): Kick {
  const { kickedUserId, userId: sentId, kicked, wasKicked, terminalId } = readRecord(payload);
  const userId = readText(kickedUserId ?? sentId).trim();
  if (!session) return { forMe: false, userId };
  const isNamed = userId !== "" && (userId === session.userId || userId === session.username);
  const terminal = readText(terminalId).trim();
  const ownTerminal = readText(binding?.terminalId ?? session.terminalId).trim();
  const endsTerminal = kicked === true || wasKicked === true;
  return {
    forMe: isNamed || (endsTerminal && (terminal === "" || terminal === ownTerminal)),
    userId,
  };
}

/** Signs the user out whose place somebody else has taken, and says why. */
export function handleKick(payload: unknown): void {
  const { forMe, userId } = readKick(payload, getSession(), getBinding());
  if (!forMe) return;
  const text = tr("kicked_msg");
  setKickNotice(text);
  // Takes the offline grant too. A plain sign-out would let the user come back without the backend.
  if (!revokeKickedSession(userId || undefined)) logout();
  appAlert(text);
}
