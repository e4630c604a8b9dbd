import { buildGrant, getGrant, saveGrant } from "../../session/grants";
import { countWrongPin, getSession, getSessionUser } from "../../session/session";
import { forgetPinFailures, type PinOwner, verifyAttendancePin } from "../pins/attendancePin";
import { loadPinRecord } from "../pins/pinRecords";
import { ensureLocalPinHash } from "./complete";
import { callPinVerify, isAccepted, isOwnPin, isUndecided } from "./pinVerify";

/**
 * Finds out whose PIN this is, as `verifyAttendancePin` does. Whoever was let in by an owner has a PIN that only the
 * backend may know yet.
 */
export async function findWhoTyped(pin: string): Promise<PinOwner> {
  const owner = await verifyAttendancePin(pin);
  if (owner.ok) return owner;
  const userId = await learnOwnPin(pin).catch(() => null);
  return userId ? { ok: true, userId } : owner;
}

/**
 * The backend counts wrong PINs against whoever is signed in, though colleagues have typed them: after some more it would
 * let them in nowhere. Their next sign-in ends its count, and this one.
 */
const MAX_WRONG = 3;

/** From then on it is as if they had signed in with it. */
async function learnOwnPin(pin: string): Promise<string | null> {
  const { userId, terminalId, deviceId, approvedBy, offline, wrongPins = 0 } = getSession() ?? {};
  if (!userId || !terminalId || !deviceId || offline) return null;
  if (!approvedBy || approvedBy === `owner:${userId}`) return null;
  // Also where the device knows one of theirs: whoever has forgotten it, and was let in, gets a new one.
  if (wrongPins >= MAX_WRONG) return null;
  const ids = { userId, terminalId, deviceId };
  const verified = await callPinVerify(terminalId, pin);
  if (!isAccepted(verified) && !isUndecided(verified)) countWrongPin();
  if (!isAccepted(verified) || !(await isOwnPin(ids, pin, verified))) return null;
  const { pinVersion } = verified;
  saveGrant(buildGrant({ ...ids, staffPin: pin, pinVersion }));
  await ensureLocalPinHash(userId, pin, pinVersion);
  forgetPinFailures(userId);
  return userId;
}

/** Whether the device has the present PIN of whoever is signed in, by the backend's count. */
export async function isOwnPinKnown(): Promise<boolean> {
  const { pinVersion } = (await loadPinRecord(getSessionUser() ?? "")) ?? {};
  return !!pinVersion && pinVersion === getGrant(getSession() ?? {})?.pinVersion;
}
