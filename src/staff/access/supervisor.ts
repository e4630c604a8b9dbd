import { ApiPath } from "../../backend/api/apiPath";
import { tr } from "../../base/i18n/lookup";
import { readRecord, readText } from "../../base/reading";
import { ADMIN_ID } from "../../base/seedIds";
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
 * A supervisor consents by PIN alone. The backend judges it; only while it can't be asked, or is in trouble,
 * the device does, by the PINs of those who have signed in here.
 */

/** Whether the PIN is that of somebody who may consent to what the access key stands for. */
export function approveByPin(pin: string, accessKey: string): Promise<SupervisorResult> {
  return judgeDigits(pin, async (digits) => {
    const holder = await findPinOwner(digits);
    // The backend knows the PINs of owners. Whom else the merchant lets do this, the device knows.
    const isColleague = holder.ok && !(await isOwner(holder.userId));
    if (isColleague && (await mayApprove(holder.userId, accessKey))) {
      return accept({ userId: holder.userId });
    }
    const answer = await authorizeSupervisor(digits);
    if (isUnjudged(answer)) return judgeHere(holder, accessKey, await loadApprovers(accessKey));
    return answer.ok && holder.ok ? { userId: holder.userId, ...answer } : answer;
  });
}

/** Decided on the device alone. `supervisorId`: whose PIN it is said to be. */
export function verifyLocalEscalation(
  pin: string,
  accessKey: string,
  supervisorId = "",
): Promise<SupervisorResult> {
  return judgeDigits(pin, async (digits) => {
    const approvers = await loadApprovers(accessKey);
    // No PIN would be right, so no try counts.
    if (approvers.some(({ userId, hasPin }) => userId === supervisorId && !hasPin)) {
      return refuse("offline", tr("sup_unknown_here"));
    }
    return judgeHere(await findPinOwner(digits), accessKey, approvers);
  });
}

function judgeDigits(
  pin: string,
  judge: (digits: string) => Promise<SupervisorResult>,
): Promise<SupervisorResult> {
  return unlessLocked(() => {
    const digits = digitsOf(pin);
    return isSupervisorPin(digits) ? judge(digits) : Promise.resolve(refuseAndCount("invalid"));
  });
}

async function judgeHere(
  holder: PinOwner,
  accessKey: string,
  approvers: Approver[],
): Promise<SupervisorResult> {
  if (holder.ok === null) return refuse("offline");
  if (holder.ok && (await mayApprove(holder.userId, accessKey))) {
    const isUnchanged = holder.userId === ADMIN_ID && (await isPinChangeRequired(ADMIN_ID));
    return isUnchanged
      ? refuseAndCount("denied", tr("sup_default_deny"))
      : accept({ userId: holder.userId });
  }
  // No PIN would have been right. Whose it is must not show either: nobody counts the tries.
  if (!approvers.some(({ hasPin }) => hasPin)) return refuse("offline", tr("sup_nobody_here"));
  if (holder.ok) return refuseAndCount("denied");
  // It may be the right PIN of somebody else, or a guess at that of a colleague: it counts.
  const isAnyUnknown = approvers.some(({ hasPin }) => !hasPin);
  return refuseAndCount("invalid", isAnyUnknown ? tr("sup_unknown_here") : undefined);
}

async function mayApprove(userId: string, accessKey: string): Promise<boolean> {
  return (await requireEscalationAccess(userId, accessKey)).ok;
}

type Approver = { userId: string /** They have signed in here. */; hasPin: boolean };

async function loadApprovers(accessKey: string): Promise<Approver[]> {
  const approvers: Approver[] = [];
  for (const userId of await loadUserIds()) {
    if (!(await mayApprove(userId, accessKey))) continue;
    approvers.push({ userId, hasPin: (await loadPinRecord(userId)) !== null });
  }
  return approvers;
}

/** Decided by the backend, which may not say who it was. */
export function authorizeSupervisor(pin: string): Promise<SupervisorResult> {
  return unlessLocked(async () => {
    if (!hasBackend()) return refuse("unconfigured");
    const digits = digitsOf(pin);
    if (!isSupervisorPin(digits)) return refuseAndCount("invalid");
    const answer = await askBackend(ApiPath.supervisorApprove, { pin: digits });
    if (!answer) return refuse("offline");
    const isTaken = answer !== "impatient" && answer.is === "taken";
    const { approved, approverId } = readRecord(isTaken && answer.data);
    if (approved !== true) return refuseAndCount("denied");
    const userId = readText(approverId).trim();
    return acceptAndReset(userId ? { userId } : {});
  });
}

function isSupervisorPin(digits: string): boolean {
  return digits.length >= MIN_PIN_DIGITS && digits.length <= 6;
}
