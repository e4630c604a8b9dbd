import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { type JsonRecord, readRecord, readText } from "../../base/reading";
import { getBinding } from "../../session/binding";
import { revokeKickedSession } from "../../session/forcedEnd";
import { setKickNotice } from "../../session/kickNotice";
import { getSession, logout } from "../../session/session";
import type { Session, TerminalBinding } from "../../session/types";

/**
 * `forMe`: whether the message signs out the user of this device. `userId`: the user whom the
 * backend names; empty if it names none.
 */
export type KickTarget = { forMe: boolean; userId: string };

/**
 * Whether a message is about this terminal. Each device gets the messages about all terminals. A
 * message names its terminal by id or by code. If there is an id, the code is ignored, because each
 * branch may have a "K01". A message that names no terminal is meant for every device. "unknown":
 * the message names a terminal, but this device has none.
 */
export function matchOwnTerminal(
  { terminalId, terminalCode }: JsonRecord,
  session: Session,
  binding: TerminalBinding | null,
): "here" | "elsewhere" | "unknown" {
  const own = binding ?? session;
  const [named] = readNames(terminalId, terminalCode);
  const ownNames = readNames(own.terminalId, own.terminalCode);
  if (named === undefined || ownNames.includes(named)) return "here";
  return ownNames.length === 0 ? "unknown" : "elsewhere";
}

const readNames = (...values: unknown[]) =>
  values.map((value) => readText(value).trim()).filter((name) => name !== "");

/**
 * Reads whether a message ends the session on this device. The message must name this terminal or
 * none, and either name the signed-in user or end any session there (`kicked`, `wasKicked`). If it
 * names a terminal but this device has none, it must name the user.
 */
export function readKick(
  payload: unknown,
  session: Session | null,
  binding: TerminalBinding | null,
): KickTarget {
  const data = readRecord(payload);
  const { kickedUserId, userId: sentId, kicked, wasKicked } = data;
  const userId = readText(kickedUserId ?? sentId).trim();
  if (!session) return { forMe: false, userId };
  const isNamed = userId !== "" && (userId === session.userId || userId === session.username);
  const endsTerminal = kicked === true || wasKicked === true;
  const match = matchOwnTerminal(data, session, binding);
  const forMe = match === "here" ? isNamed || endsTerminal : match === "unknown" && isNamed;
  return { forMe, userId };
}

/** Signs the user out, and shows them why, if the message ends the session on this device. */
export function signOutIfKicked(payload: unknown): void {
  const { forMe, userId } = readKick(payload, getSession(), getBinding());
  if (!forMe) return;
  const text = tr("kicked_msg");
  setKickNotice(text);
  // This also deletes the user's right to sign in offline. After a plain sign-out, they could sign
  // in again without the backend.
  if (!revokeKickedSession(userId || undefined)) logout();
  appAlert(text);
}
