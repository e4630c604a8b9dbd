/**
 * A supervisor consents by PIN alone. The backend judges it; only while it can't be asked, or is in trouble,
 * the device does, by the PINs of those who have signed in here.
 */

import { ApiPath } from "../../backend/api/apiPath";
import { tr } from "../../base/i18n/lookup";
import { readRecord, readText } from "../../base/reading";
import { ADMIN_ID } from "../../base/seedIds";
import { verifyPinHash } from "../../session/pinHash";
import { findPinOwner, loadUserIds, type PinOwner } from "../pins/attendancePin";
import { digitsOf, MIN_PIN_DIGITS } from "../pins/digits";
import { isPinChangeRequired } from "../pins/pinChange";
import { loadPinRecord } from "../pins/pinRecords";
import { isOwner, requireEscalationAccess } from "./accessRules";
import {
  accept,
  acceptAndReset,
  askBackend,
  hasBackend,
  isUnjudged,
  refuse,
  refuseAndCount,
  type SupervisorResult,
  unlessLocked,
} from "./approval";

/**
 * Whether the PIN is that of somebody who may consent to what the access key stands for. `isRepeated`: it was refused
 * and counted just now, so that asking again is no other guess.
 */
export function approveByPin(
  pin: string,
  accessKey: string,
  isRepeated = false,
): Promise<SupervisorResult> {
  const refusal = isRepeated ? refuse : refuseAndCount;
  return judgeDigits(pin, refusal, async (digits) => {
    const approvers = await loadApprovers(accessKey);
    const holder = await findHolder(digits, approvers);
    const approver = approvers.find(({ userId }) => holder.ok && userId === holder.userId);
    // The backend knows the PINs of owners. Whom else the merchant lets do this, the device knows.
    if (approver && !approver.isOwner) return accept({ userId: approver.userId });
    const answer = await authorizeSupervisor(digits, refusal);
    if (isUnjudged(answer)) return judgeHere(holder, accessKey, approvers, refusal);
    return answer.ok && approver ? { userId: approver.userId, ...answer } : answer;
  });
}

/**
 * Decided on the device alone. `supervisorId`: whose PIN it is said to be. Of somebody whom the device knows, no other
 * will do.
 */
export function verifyLocalEscalation(
  pin: string,
  accessKey: string,
  supervisorId = "",
): Promise<SupervisorResult> {
  return judgeDigits(pin, refuseAndCount, async (digits) => {
    const approvers = await loadApprovers(accessKey);
    if (!(await loadUserIds()).includes(supervisorId)) {
      return judgeHere(await findHolder(digits, approvers), accessKey, approvers);
    }
    const named = approvers.filter(({ userId }) => userId === supervisorId);
    // No PIN would be right, so no try counts.
    if (named.some(({ hasPin }) => !hasPin)) return refuse("offline", tr("sup_unknown_here"));
    const isRight = verifyPinHash(digits, await loadPinRecord(supervisorId));
    const holder: PinOwner = isRight ? { ok: true, userId: supervisorId } : { ok: false };
    return judgeHere(holder, accessKey, named.length > 0 ? named : approvers);
  });
}

type Refusal = typeof refuseAndCount;

function judgeDigits(
  pin: string,
  refusal: Refusal,
  judge: (digits: string) => Promise<SupervisorResult>,
): Promise<SupervisorResult> {
  return unlessLocked(() => {
    const digits = digitsOf(pin);
    return isSupervisorPin(digits) ? judge(digits) : Promise.resolve(refusal("invalid"));
  });
}

async function judgeHere(
  holder: PinOwner,
  accessKey: string,
  approvers: Approver[],
  refusal: Refusal = refuseAndCount,
): Promise<SupervisorResult> {
  if (holder.ok === null) return refuse("offline");
  if (holder.ok && (await mayApprove(holder.userId, accessKey))) {
    const isUnchanged = holder.userId === ADMIN_ID && (await isPinChangeRequired(ADMIN_ID));
    return isUnchanged
      ? refusal("denied", tr("sup_default_deny"))
      : accept({ userId: holder.userId });
  }
  // No PIN would have been right. Whose it is must not show either: nobody counts the tries.
  if (!approvers.some(({ hasPin }) => hasPin)) return refuse("offline", tr("sup_nobody_here"));
  if (holder.ok) return refusal("denied");
  // It may be the right PIN of somebody else, or a guess at that of a colleague: it counts.
  const isAnyUnknown = approvers.some(({ hasPin }) => !hasPin);
  return refusal("invalid", isAnyUnknown ? tr("sup_unknown_here") : undefined);
}

/** Several may have the same PIN: whoever may approve is meant. */
function findHolder(digits: string, approvers: Approver[]): Promise<PinOwner> {
  return findPinOwner(
    digits,
    approvers.map(({ userId }) => userId),
  );
}

async function mayApprove(userId: string, accessKey: string): Promise<boolean> {
  return (await requireEscalationAccess(userId, accessKey)).ok;
}

type Approver = {
  userId: string;
  /** They have signed in here. */
  hasPin: boolean;
  isOwner: boolean;
};

/** Whom the access key lets consent. Owners come last: with a network, the backend has a say in theirs. */
export async function loadApprovers(accessKey: string): Promise<Approver[]> {
  const approvers: Approver[] = [];
  for (const userId of await loadUserIds()) {
    if (!(await mayApprove(userId, accessKey))) continue;
    const hasPin = (await loadPinRecord(userId)) !== null;
    approvers.push({ userId, hasPin, isOwner: await isOwner(userId) });
  }
  return approvers.sort((a, b) => Number(a.isOwner) - Number(b.isOwner));
}

/** Decided by the backend, which may not say who it was. */
export function authorizeSupervisor(
  pin: string,
  refusal: Refusal = refuseAndCount,
): Promise<SupervisorResult> {
  return unlessLocked(async () => {
    if (!hasBackend()) return refuse("unconfigured");
    const digits = digitsOf(pin);
    if (!isSupervisorPin(digits)) return refusal("invalid");
    const answer = await askBackend(ApiPath.supervisorApprove, { pin: digits });
    if (!answer) return refuse("offline");
    const isTaken = answer !== "impatient" && answer.is === "taken";
    const { approved, approverId } = readRecord(isTaken && answer.data);
    if (approved !== true) {
      return { ...refusal("denied"), isFinal: answer !== "impatient" };
    }
    const userId = readText(approverId).trim();
    return acceptAndReset(userId ? { userId } : {});
  });
}

function isSupervisorPin(digits: string): boolean {
  return digits.length >= MIN_PIN_DIGITS && digits.length <= 6;
}
