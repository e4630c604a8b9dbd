/** Checks a staff PIN with the backend, or with what is stored on the device. */

import { getApiMode } from "../../backend/api/apiMode";
import { pinVerifyTerminalPin } from "../../backend/api/terminalStaff";
import { getGrantPinVersion } from "../../session/grants";
import { type PinRecord, verifyPinHash } from "../../session/pinHash";
import type { GrantIds } from "../../session/types";
import { requireEscalationAccess } from "../access/accessRules";
import { loadApprovers } from "../access/supervisor";
import { findPinOwner, verifyAttendancePin } from "../pins/attendancePin";
import { loadPinRecord, readStoredPinRecord } from "../pins/pinRecords";

/** The backend's answer to a PIN. Without a usable answer, `status` is 0. */
export type PinVerifyResult = {
  /** The backend gave a usable answer. */
  reached: boolean;
  status: number;
  errorCode: string;
  serverMessage: string;
  pinVersion: number;
};

const VERIFY_TIMEOUT_MS = 12_000;

const NO_ANSWER: PinVerifyResult = {
  reached: false,
  status: 0,
  errorCode: "",
  serverMessage: "",
  pinVersion: 0,
};

export async function callPinVerify(
  terminalId: string,
  pin: string,
  token?: string,
): Promise<PinVerifyResult> {
  if (terminalId === "" || getApiMode() === "local") return NO_ANSWER;
  const options = { token, patienceMs: VERIFY_TIMEOUT_MS };
  const answer = await pinVerifyTerminalPin(terminalId, pin, options).catch(() => null);
  if (!answer) return NO_ANSWER;
  if (!answer.ok) {
    const { is, status, serverMessage = "" } = answer;
    // A 401 counts as a refusal even if it is about the access token: nobody may sign in with a
    // refused token. A 404 comes from an older backend that can't check PINs.
    if (status === 404 || (is === "silent" && status !== 401)) return NO_ANSWER;
    const errorCode = (answer.is === "refused" && answer.errorCode) || "";
    return { ...NO_ANSWER, reached: true, status, errorCode, serverMessage };
  }
  const { verified, pinVersion } = answer.data;
  // Some backends answer a right PIN only with a success, without `verified`. If they send
  // `verified: false`, the PIN is wrong.
  const status = verified === false ? 401 : 200;
  return { ...NO_ANSWER, reached: true, status, pinVersion: status === 200 ? pinVersion : 0 };
}

export function isPinAccepted({ status }: PinVerifyResult): boolean {
  return isSuccess(status);
}

const isSuccess = (status: number) => status >= 200 && status < 300;

/**
 * Whether the device must check the PIN itself: the backend gave no usable answer, or has no PIN of
 * this user.
 */
export function isPinUndecided({ reached, status, errorCode }: PinVerifyResult): boolean {
  return !reached || (status === 400 && errorCode === "USER_PIN_NOT_SET");
}

/**
 * `pinVersion`: the version number of the PIN of the user who signs in, not of the approver's.
 * Missing if the backend hasn't accepted the typed PIN.
 */
type OwnerOverrideResult =
  { ok: true; approverUserId: string; pinVersion?: number } | { ok: false };

/**
 * Finds the user who approves a colleague's sign-in with this PIN: an owner, or another user who
 * may change the settings. `verified`: the backend's answer to the PIN. Call it only if the PIN
 * isn't that of the user who signs in, because an owner may have the same PIN.
 */
export async function verifyOwnerOverridePin(
  pin: string,
  verified: PinVerifyResult,
): Promise<OwnerOverrideResult> {
  if (pin.trim() === "" || !(isPinAccepted(verified) || isPinUndecided(verified)))
    return { ok: false };
  // If the backend has accepted the PIN, it is right. Then a PIN that isn't stored on this device
  // doesn't count as a failure.
  const find = isPinAccepted(verified) ? findPinOwner : verifyAttendancePin;
  const owners = (await loadApprovers(OWNER_ACCESS_KEY)).map(({ userId }) => userId);
  const owner = await find(pin, owners).catch(() => null);
  if (!owner?.ok || !(await canApproveSignIn(owner.userId))) return { ok: false };
  return {
    ok: true,
    approverUserId: owner.userId,
    ...(isPinAccepted(verified) ? { pinVersion: verified.pinVersion } : {}),
  };
}

const OWNER_ACCESS_KEY = "settings.edit";

/**
 * Whether this user may approve a colleague's sign-in. That needs the right to change the settings.
 */
export async function canApproveSignIn(userId: string): Promise<boolean> {
  return (await requireEscalationAccess(userId, OWNER_ACCESS_KEY)).ok;
}

/**
 * Whether the PIN is the user's own, and not that of an owner. The backend accepts both and doesn't
 * say which it was. So the PINs that are stored on this device decide.
 */
export async function isOwnPin(
  ids: GrantIds,
  pin: string,
  verified: PinVerifyResult,
): Promise<boolean> {
  const record = await loadPinRecord(ids.userId);
  if (verifyPinHash(pin, record)) return true;
  if (!isPinAccepted(verified)) return false;
  const isStoredPinCurrent = record && !isPinOutdated(record, ids, verified.pinVersion);
  return !isStoredPinCurrent && !(await isPinChosenByOwner(pin, ids));
}

/**
 * Whether the user's PIN was changed since it was stored on this device, judged by its version
 * number. `pinVersion`: the present number in the backend; 0 if unknown. Returns false if one of
 * the two numbers is unknown.
 */
export function isPinOutdated(record: PinRecord, ids: GrantIds, pinVersion = 0): boolean {
  const storedVersion = versionOf(record, ids);
  return storedVersion !== 0 && pinVersion !== 0 && pinVersion !== storedVersion;
}

/**
 * The version number of a stored PIN; 0 if unknown. Earlier versions of the app stored it only with
 * the grant, which may have been deleted since.
 */
const versionOf = ({ pinVersion }: PinRecord, ids: GrantIds) =>
  pinVersion || getGrantPinVersion(ids) || 0;

/**
 * Whether this is the PIN of an owner who has changed it at least once, as far as this device
 * knows. First PINs don't count, because all staff may have started with the same one.
 */
async function isPinChosenByOwner(pin: string, ids: GrantIds): Promise<boolean> {
  for (const { userId } of await loadApprovers(OWNER_ACCESS_KEY)) {
    const record = await loadPinRecord(userId);
    const isChosen = record && versionOf(record, { ...ids, userId }) > 1;
    if (isChosen && verifyPinHash(pin, record)) return true;
  }
  return false;
}

/**
 * Whether the device accepts this PIN for the user. If the user has no stored PIN, any PIN is
 * accepted, and becomes the user's after the sign-in. If the stored PIN can't be read, no PIN is
 * accepted.
 */
export async function passesLocalWorkforcePin(userId: string, pin: string): Promise<boolean> {
  if (userId.trim() === "" || pin === "") return false;
  try {
    const record = await readStoredPinRecord(userId);
    return !record || verifyPinHash(pin, record);
  } catch {
    return false;
  }
}
