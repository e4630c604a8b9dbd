import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { type JsonRecord, readRecord, readText } from "../../base/reading";
import { getBinding } from "../../session/binding";
import { revokeKickedSession } from "../../session/forcedEnd";
import { setKickNotice } from "../../session/kickNotice";
import { getSession, logout } from "../../session/session";
import type { Session, TerminalBinding } from "../../session/types";

/** `userId` is whom the backend names, or the empty text. */
export type Kick = { forMe: boolean; userId: string };

/**
 * Where a message about a terminal plays. Every device hears of every terminal, which is named by its id
 * or by its code. Next to an id, a code says nothing: each branch may have a "K01". Where none is named,
 * whoever hears it is meant.
 */
export function placeOf(
  { terminalId, terminalCode }: JsonRecord,
  session: Session,
  binding: TerminalBinding | null,
): "here" | "elsewhere" | "unknown" {
  const own = binding ?? session;
  const [named] = namesIn(terminalId, terminalCode);
  const ownNames = namesIn(own.terminalId, own.terminalCode);
  if (named === undefined || ownNames.includes(named)) return "here";
  return ownNames.length === 0 ? "unknown" : "elsewhere";
}

const namesIn = (...values: unknown[]) =>
  values.map((value) => readText(value).trim()).filter((name) => name !== "");

/**
 * Whether a message that ends a session means the one on this device: it names the user, who may be
 * signed in on other terminals too, or it ends whatever session is on this terminal.
 */
export function readKick(
  payload: unknown,
  session: Session | null,
  binding: TerminalBinding | null,
): Kick {
  const data = readRecord(payload);
  const { kickedUserId, userId: sentId, kicked, wasKicked } = data;
  const userId = readText(kickedUserId ?? sentId).trim();
  if (!session) return { forMe: false, userId };
  const isNamed = userId !== "" && (userId === session.userId || userId === session.username);
  const endsTerminal = kicked === true || wasKicked === true;
  const place = placeOf(data, session, binding);
  const forMe = place === "here" ? isNamed || endsTerminal : place === "unknown" && isNamed;
  return { forMe, userId };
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
