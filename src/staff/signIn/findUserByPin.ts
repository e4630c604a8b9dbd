import { buildGrant, getGrant, saveGrant } from "../../session/grants";
import { countWrongPin, getSession, getSessionUserId } from "../../session/session";
import { type PinOwner, resetPinFailures, verifyAttendancePin } from "../pins/attendancePin";
import { loadPinRecord } from "../pins/pinRecords";
import { ensureLocalPinHash } from "./completeSignIn";
import { callPinVerify, isOwnPin, isPinAccepted, isPinUndecided } from "./pinVerify";

/**
 * Finds out whose PIN this is. A wrong PIN counts as a failure. If the signed-in user was let in
 * with an owner's PIN, this device may not have the user's own PIN yet. So a PIN that isn't found
 * on the device may then also be sent to the backend.
 */
export async function findUserByPin(pin: string): Promise<PinOwner> {
  const owner = await verifyAttendancePin(pin);
  if (owner.ok) return owner;
  const userId = await verifyOwnPinOnline(pin).catch(() => null);
  return userId ? { ok: true, userId } : owner;
}

/**
 * How many wrong PINs may be sent to the backend as the signed-in user's own during one session.
 * The backend counts them against this user, even if a colleague has typed them, and would lock the
 * user on all devices.
 */
const MAX_WRONG_PINS = 3;

/**
 * Asks the backend whether this is the signed-in user's own PIN. If so, stores it as after a normal
 * sign-in and returns the user's id. Otherwise returns null. Only asks if the user has signed in
 * online with an owner's PIN instead of their own.
 */
async function verifyOwnPinOnline(pin: string): Promise<string | null> {
  const { userId, terminalId, deviceId, approvedBy, offline, wrongPins = 0 } = getSession() ?? {};
  if (!userId || !terminalId || !deviceId || offline) return null;
  if (!approvedBy || approvedBy === `owner:${userId}`) return null;
  // The backend is asked even if a PIN of the user is stored already: they may have forgotten that
  // one and got a new one.
  if (wrongPins >= MAX_WRONG_PINS) return null;
  const ids = { userId, terminalId, deviceId };
  const verified = await callPinVerify(terminalId, pin);
  if (!isPinAccepted(verified) && !isPinUndecided(verified)) countWrongPin();
  if (!isPinAccepted(verified) || !(await isOwnPin(ids, pin, verified))) return null;
  const { pinVersion } = verified;
  saveGrant(buildGrant({ ...ids, staffPin: pin, pinVersion }));
  await ensureLocalPinHash(userId, pin, pinVersion);
  resetPinFailures(userId);
  return userId;
}

/**
 * Whether this device has the signed-in user's current PIN, judged by its version number. False if
 * that number isn't known.
 */
export async function isOwnPinKnown(): Promise<boolean> {
  const { pinVersion } = (await loadPinRecord(getSessionUserId() ?? "")) ?? {};
  return !!pinVersion && pinVersion === getGrant(getSession() ?? {})?.pinVersion;
}
