import { getApiMode } from "../../backend/api/apiMode";
import { updatePinOnServer } from "../../backend/api/olderRoutes";
import { enqueueSync } from "../../backend/outbox/outbox";
import { markDirty } from "../../base/db/syncMarks";
import type { TextKey } from "../../base/i18n/lookup";
import { changeGrantPin } from "../../session/grants";
import { getSession, getSessionUser } from "../../session/session";
import { findWhoTyped, isOwnPinKnown } from "../signIn/typedPin";
import { findPinOwner } from "./attendancePin";
import { digitsOf, MIN_PIN_DIGITS } from "./digits";
import { loadPinRecord, savePinHash } from "./pinRecords";

export type PinChange = { old: string; next: string; repeated: string };

/** What to tell the user. */
type PinChangeResult = { ok: boolean; message: TextKey };

/** What can be said of the typed PINs alone; null when nothing is wrong. */
export function findPinChangeProblem({ old, next, repeated }: PinChange): TextKey | null {
  if (old.length < MIN_PIN_DIGITS) return "att_old_short";
  if (next.length < MIN_PIN_DIGITS) return "att_new_short";
  if (next !== repeated) return "att_confirm_mismatch";
  return next === old ? "att_same_pin" : null;
}

/**
 * Gives whoever has the old PIN a new one, which need not be who is signed in. The backend is asked first: with a PIN
 * here and another one there, nobody could tell which one signs in.
 */
export async function changePin(typed: PinChange): Promise<PinChangeResult> {
  const old = digitsOf(typed.old);
  const next = digitsOf(typed.next);
  const owner = await findWhoTyped(old);
  if (!owner.ok) {
    return refuse(owner.ok === null ? "shf_pin_offline_unknown" : "att_old_wrong");
  }
  const { userId } = owner;
  if (userId !== getSessionUser()) {
    // Of several colleagues with the same PIN, nobody can tell whose it is: they change it where they sign in.
    const other = await findPinOwner(old, [], (each) => each !== userId);
    // So may whoever was let in with it, where the device doesn't know theirs.
    const wasLetIn = getSession()?.approvedBy === `owner:${userId}`;
    if (other.ok || (wasLetIn && !(await isOwnPinKnown()))) return refuse("att_save_fail");
  }
  const answer = await askBackend(userId, old, next);
  if (answer === "refused") return refuse("att_save_fail");
  try {
    const { pinVersion } = (await loadPinRecord(userId)) ?? {};
    // The backend counts the new PIN too, unless it never hears of it.
    await savePinHash(userId, next, pinVersion && pinVersion + 1);
  } catch {
    return refuse("att_save_fail");
  }
  changeGrantPin(userId, next);
  await markDirty("ms_posuser", userId);
  enqueueSync("attendance", { type: "pin-change", userId, at: new Date().toISOString() });
  return {
    ok: true,
    message: answer === "accepted" ? "att_pin_changed_ok" : "master.localOnlyNote",
  };
}

const refuse = (message: TextKey): PinChangeResult => ({ ok: false, message });

async function askBackend(userId: string, old: string, next: string) {
  const mode = getApiMode();
  if (mode === "local") return "silent";
  try {
    const { ok, fromDummy } = await updatePinOnServer(userId, old, next);
    if (fromDummy && mode === "real") return "silent";
    return ok ? "accepted" : "refused";
  } catch {
    return "silent";
  }
}
