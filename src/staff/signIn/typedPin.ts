import { buildGrant, saveGrant } from "../../session/grants";
import { getSession } from "../../session/session";
import {
  forgetPinFailures,
  isPinLocked,
  type PinOwner,
  verifyAttendancePin,
} from "../pins/attendancePin";
import { ensureLocalPinHash } from "./complete";
import { callPinVerify, isAccepted, isOwnPin } from "./pinVerify";

/**
 * Finds out whose PIN this is, as `verifyAttendancePin` does. Whoever was let in by an owner has a PIN that only the
 * backend may know yet.
 */
export async function findWhoTyped(pin: string): Promise<PinOwner> {
  const owner = await verifyAttendancePin(pin);
  // Whatever is typed counts there too, against whoever is signed in: they would be locked out everywhere.
  if (owner.ok || isPinLocked()) return owner;
  const userId = await learnOwnPin(pin).catch(() => null);
  return userId ? { ok: true, userId } : owner;
}

/** From then on it is as if they had signed in with it. */
async function learnOwnPin(pin: string): Promise<string | null> {
  const { userId, terminalId, deviceId, approvedBy, offline } = getSession() ?? {};
  if (!userId || !terminalId || !deviceId || offline) return null;
  if (!approvedBy || approvedBy === `owner:${userId}`) return null;
  const ids = { userId, terminalId, deviceId };
  const verified = await callPinVerify(terminalId, pin);
  if (!isAccepted(verified) || !(await isOwnPin(ids, pin, verified))) return null;
  const { pinVersion } = verified;
  saveGrant(buildGrant({ ...ids, staffPin: pin, pinVersion }));
  await ensureLocalPinHash(userId, pin, pinVersion);
  forgetPinFailures(userId);
  return userId;
}
