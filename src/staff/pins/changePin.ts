import { getApiMode } from "../../backend/api/apiMode";
import { updatePinOnServer } from "../../backend/api/olderRoutes";
import { enqueueSync } from "../../backend/outbox/outbox";
import { markDirty } from "../../base/db/syncMarks";
import type { TextKey } from "../../base/i18n/lookup";
import { replaceGrantPin } from "../../session/grants";
import { getSession, getSessionUserId } from "../../session/session";
import { findUserByPin, isOwnPinKnown } from "../signIn/findUserByPin";
import { findPinOwner } from "./attendancePin";
import { digitsOf, MIN_PIN_DIGITS } from "./digits";
import { loadPinRecord, savePinHash } from "./pinRecords";

export type PinChangeForm = { old: string; next: string; repeated: string };

/** `message`: what to show the user. */
type PinChangeResult = { ok: boolean; message: TextKey };

/**
 * Finds mistakes that don't depend on whether the old PIN is right, such as a new PIN that is too
 * short. Returns null if there are none. Call it before `changePin`, which doesn't look for them.
 */
export function findPinChangeProblem({ old, next, repeated }: PinChangeForm): TextKey | null {
  if (old.length < MIN_PIN_DIGITS) return "att_old_short";
  if (next.length < MIN_PIN_DIGITS) return "att_new_short";
  if (next !== repeated) return "att_confirm_mismatch";
  return next === old ? "att_same_pin" : null;
}

/**
 * Gives the user with the old PIN a new one. That user may be a colleague of the signed-in user. If
 * the backend refuses the new PIN, the old one stays. If it gives no answer, the new PIN is stored
 * on this device only.
 */
export async function changePin(typed: PinChangeForm): Promise<PinChangeResult> {
  const old = digitsOf(typed.old);
  const next = digitsOf(typed.next);
  const owner = await findUserByPin(old);
  if (!owner.ok) {
    return refuse(owner.ok === null ? "shf_pin_offline_unknown" : "att_old_wrong");
  }
  const { userId } = owner;
  if (userId !== getSessionUserId()) {
    // If several colleagues have this PIN, the device can't tell whose it is. They must change it
    // where they are signed in.
    const other = await findPinOwner(old, [], (each) => each !== userId);
    // If an owner has let the signed-in user in with this PIN, the user's own PIN may be the same.
    // Without the user's own PIN, the device can't tell which of the two should change, so it
    // leaves the owner's PIN alone.
    const isApprovedByOwner = getSession()?.approvedBy === `owner:${userId}`;
    if (other.ok || (isApprovedByOwner && !(await isOwnPinKnown()))) return refuse("att_save_fail");
  }
  const answer = await sendPinChange(userId, old, next);
  if (answer === "refused") return refuse("att_save_fail");
  try {
    const { pinVersion } = (await loadPinRecord(userId)) ?? {};
    // The backend adds one to the version number of a PIN that it changes. The device does the
    // same, so that both numbers match if the change was accepted.
    await savePinHash(userId, next, pinVersion && pinVersion + 1);
  } catch {
    return refuse("att_save_fail");
  }
  replaceGrantPin(userId, next);
  await markDirty("ms_posuser", userId);
  enqueueSync("attendance", { type: "pin-change", userId, at: new Date().toISOString() });
  return {
    ok: true,
    message: answer === "accepted" ? "att_pin_changed_ok" : "master.localOnlyNote",
  };
}

const refuse = (message: TextKey): PinChangeResult => ({ ok: false, message });

async function sendPinChange(userId: string, old: string, next: string) {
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
