/** Whether a staff PIN is right, by the backend's word or the device's own. */

import { getApiMode } from "../../backend/api/apiMode";
import { pinVerifyTerminalPin } from "../../backend/api/terminalStaff";
import { getGrantPinVersion } from "../../session/grants";
import { type PinRecord, verifyPinHash } from "../../session/pinHash";
import type { GrantIds } from "../../session/types";
import { requireEscalationAccess } from "../access/accessRules";
import { loadApprovers } from "../access/supervisor";
import { findPinOwner, verifyAttendancePin } from "../pins/attendancePin";
import { loadPinRecord, readStoredPinRecord } from "../pins/pinRecords";

export type PinVerifyResult = {
  /** The backend has judged the PIN, or says that it can't. */
  reached: boolean;
  status: number;
  errorCode: string;
  serverMessage: string;
  pinVersion: number;
};

const VERIFY_MS = 12_000;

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
  const options = { token, patienceMs: VERIFY_MS };
  const answer = await pinVerifyTerminalPin(terminalId, pin, options).catch(() => null);
  if (!answer) return NO_ANSWER;
  if (!answer.ok) {
    const { is, status, serverMessage = "" } = answer;
    // Whoever has just signed in has a token, and one that is refused lets nobody in. A 404 comes from a backend
    // without the question.
    if (status === 404 || (is === "silent" && status !== 401)) return NO_ANSWER;
    const errorCode = (answer.is === "refused" && answer.errorCode) || "";
    return { ...NO_ANSWER, reached: true, status, errorCode, serverMessage };
  }
  const { verified, pinVersion } = answer.data;
  // Some backends say nothing more than "OK" to a right PIN; one that says "no" means it.
  const status = verified === false ? 401 : 200;
  return { ...NO_ANSWER, reached: true, status, pinVersion: status === 200 ? pinVersion : 0 };
}

export function isAccepted({ status }: PinVerifyResult): boolean {
  return isSuccess(status);
}

const isSuccess = (status: number) => status >= 200 && status < 300;

/** The backend leaves the decision to the device: the user has no PIN there, or it can't be asked. */
export function isUndecided({ reached, status, errorCode }: PinVerifyResult): boolean {
  return !reached || (status === 400 && errorCode === "USER_PIN_NOT_SET");
}

type OwnerOverrideResult =
  { ok: true; approverUserId: string; pinVersion?: number } | { ok: false };

/**
 * Whether the PIN is that of somebody who may let others in. `verified`: what the backend said of it. Whoever signs in
 * may have the same one, so this is asked of a PIN that isn't their own.
 */
export async function verifyOwnerOverridePin(
  pin: string,
  verified: PinVerifyResult,
): Promise<OwnerOverrideResult> {
  if (pin.trim() === "" || !(isAccepted(verified) || isUndecided(verified))) return { ok: false };
  // What the backend accepts is a right PIN, also when this device doesn't know it yet.
  const find = isAccepted(verified) ? findPinOwner : verifyAttendancePin;
  const owners = (await loadApprovers(OWNER_KEY)).map(({ userId }) => userId);
  const owner = await find(pin, owners).catch(() => null);
  if (!owner?.ok || !(await mayLetIn(owner.userId))) return { ok: false };
  return {
    ok: true,
    approverUserId: owner.userId,
    ...(isAccepted(verified) ? { pinVersion: verified.pinVersion } : {}),
  };
}

const OWNER_KEY = "settings.edit";

/** Such a user's own sign-in counts as approved by them. */
export async function mayLetIn(userId: string): Promise<boolean> {
  return (await requireEscalationAccess(userId, OWNER_KEY)).ok;
}

/**
 * Whether the PIN is the user's own. The backend accepts an owner's in its place, and doesn't say which it was: what the
 * device knows of both tells them apart.
 */
export async function isOwnPin(
  ids: GrantIds,
  pin: string,
  verified: PinVerifyResult,
): Promise<boolean> {
  const record = await loadPinRecord(ids.userId);
  if (verifyPinHash(pin, record)) return true;
  if (!isAccepted(verified)) return false;
  const isKnown = record && !isReplaced(record, ids, verified.pinVersion);
  return !isKnown && !(await hasOwnerChosen(pin, ids));
}

/** The backend counts another PIN of the user's by now. `pinVersion`: 0 when it doesn't say. */
export function isReplaced(record: PinRecord, ids: GrantIds, pinVersion = 0): boolean {
  const known = versionOf(record, ids);
  return known !== 0 && pinVersion !== 0 && pinVersion !== known;
}

/** Earlier versions kept it with the grant alone, which may have ended. */
const versionOf = ({ pinVersion }: PinRecord, ids: GrantIds) =>
  pinVersion || getGrantPinVersion(ids) || 0;

/** All of a merchant's staff may have begun with the same PIN: that one is still everybody's. */
async function hasOwnerChosen(pin: string, ids: GrantIds): Promise<boolean> {
  for (const { userId } of await loadApprovers(OWNER_KEY)) {
    const record = await loadPinRecord(userId);
    const isChosen = record && versionOf(record, { ...ids, userId }) > 1;
    if (isChosen && verifyPinHash(pin, record)) return true;
  }
  return false;
}

/**
 * A user who has no PIN on this device may choose one: the finished sign-in keeps it. One whose PIN can't
 * be read has one, and nobody else's will do.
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
