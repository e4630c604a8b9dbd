/**
 * Approves an action by a supervisor's PIN. The device checks the PINs of approvers who aren't
 * owners, and the backend all others. If the backend gives no usable answer, the device checks any
 * PIN, by the hashes that it has stored of its users' PINs.
 */

import { ApiPath } from "../../backend/api/apiPath";
import { tr } from "../../base/i18n/lookup";
import { readRecord, readText } from "../../base/reading";
import { ADMIN_ID } from "../../base/seedIds";
import { verifyPinHash } from "../../session/pinHash";
import { findPinOwner, loadUserIds, type PinOwner } from "../pins/attendancePin";
import { digitsOf, MIN_PIN_DIGITS } from "../pins/digits";
import { isPinChangeRequired } from "../pins/pinChangeRequired";
import { loadPinRecord } from "../pins/pinRecords";
import { isOwner, requireEscalationAccess } from "./accessRules";
import {
  approveUnlessLocked,
  hasBackend,
  isApprovalUndecided,
  makeApproval,
  makeApprovalAndResetFailures,
  refuseAndCountFailure,
  refuseApproval,
  type SupervisorResult,
  sendPinToBackend,
} from "./approval";

/**
 * Checks a supervisor's PIN. `accessKey`: the action to approve. If the backend accepts the PIN,
 * the action is approved, whatever the access rules on this device say. `isRepeated`: the same PIN
 * was refused and counted just now, so another refusal isn't counted.
 */
export function approveByPin(
  pin: string,
  accessKey: string,
  isRepeated = false,
): Promise<SupervisorResult> {
  const refuse = isRepeated ? refuseApproval : refuseAndCountFailure;
  return checkDigits(pin, refuse, async (digits) => {
    const approvers = await loadApprovers(accessKey);
    const pinOwner = await findApproverFirst(digits, approvers);
    const approver = approvers.find(({ userId }) => pinOwner.ok && userId === pinOwner.userId);
    // The backend knows only the PINs of owners. Other staff may approve this action by an access
    // rule, which the device checks itself.
    if (approver && !approver.isOwner) return makeApproval({ userId: approver.userId });
    const answer = await authorizeSupervisor(digits, refuse);
    if (isApprovalUndecided(answer)) return approveOnDevice(pinOwner, accessKey, approvers, refuse);
    return answer.ok && approver ? { userId: approver.userId, ...answer } : answer;
  });
}

/**
 * Checks a supervisor's PIN on the device, without the backend. `supervisorId`: the user whose PIN
 * it should be. If the device knows this user, only their PIN counts.
 */
export function verifyLocalEscalation(
  pin: string,
  accessKey: string,
  supervisorId = "",
): Promise<SupervisorResult> {
  return checkDigits(pin, refuseAndCountFailure, async (digits) => {
    const approvers = await loadApprovers(accessKey);
    if (!(await loadUserIds()).includes(supervisorId)) {
      return approveOnDevice(await findApproverFirst(digits, approvers), accessKey, approvers);
    }
    const named = approvers.filter(({ userId }) => userId === supervisorId);
    // The device doesn't have this supervisor's PIN, so no PIN could be right. The attempt isn't
    // counted.
    if (named.some(({ hasPin }) => !hasPin))
      return refuseApproval("offline", tr("sup_unknown_here"));
    const isRight = verifyPinHash(digits, await loadPinRecord(supervisorId));
    const pinOwner: PinOwner = isRight ? { ok: true, userId: supervisorId } : { ok: false };
    return approveOnDevice(pinOwner, accessKey, named.length > 0 ? named : approvers);
  });
}

type RefuseFunction = typeof refuseAndCountFailure;

function checkDigits(
  pin: string,
  refuse: RefuseFunction,
  checkPin: (digits: string) => Promise<SupervisorResult>,
): Promise<SupervisorResult> {
  return approveUnlessLocked(() => {
    const digits = digitsOf(pin);
    return isSupervisorPin(digits) ? checkPin(digits) : Promise.resolve(refuse("invalid"));
  });
}

async function approveOnDevice(
  pinOwner: PinOwner,
  accessKey: string,
  approvers: Approver[],
  refuse: RefuseFunction = refuseAndCountFailure,
): Promise<SupervisorResult> {
  if (pinOwner.ok === null) return refuseApproval("offline");
  if (pinOwner.ok && (await isAllowedToApprove(pinOwner.userId, accessKey))) {
    const hasInitialPin = pinOwner.userId === ADMIN_ID && (await isPinChangeRequired(ADMIN_ID));
    return hasInitialPin
      ? refuse("denied", tr("sup_default_deny"))
      : makeApproval({ userId: pinOwner.userId });
  }
  // The device has no PIN of any supervisor, so no PIN could be right. A colleague's PIN gets the
  // same answer: these attempts aren't counted, so the answer must not show whether a PIN exists.
  if (!approvers.some(({ hasPin }) => hasPin))
    return refuseApproval("offline", tr("sup_nobody_here"));
  if (pinOwner.ok) return refuse("denied");
  // This may be the PIN of a supervisor who hasn't signed in here, or a guess at a colleague's PIN.
  // So it counts as a failure.
  const isAnyPinMissing = approvers.some(({ hasPin }) => !hasPin);
  return refuse("invalid", isAnyPinMissing ? tr("sup_unknown_here") : undefined);
}

/** Finds out whose PIN this is. If several users have the same PIN, prefers one who may approve. */
function findApproverFirst(digits: string, approvers: Approver[]): Promise<PinOwner> {
  return findPinOwner(
    digits,
    approvers.map(({ userId }) => userId),
  );
}

async function isAllowedToApprove(userId: string, accessKey: string): Promise<boolean> {
  return (await requireEscalationAccess(userId, accessKey)).ok;
}

type Approver = {
  userId: string;
  /**
   * The device has a hash of the user's PIN. It gets one when the user's own PIN is accepted here,
   * or when the user chooses a PIN here. The built-in owner begins with one of a random PIN.
   */
  hasPin: boolean;
  isOwner: boolean;
};

/**
 * Loads the users who may approve this kind of action. Owners come last, so that another approver
 * with the same PIN is found first: an owner's PIN also has to be checked by the backend.
 */
export async function loadApprovers(accessKey: string): Promise<Approver[]> {
  const approvers: Approver[] = [];
  for (const userId of await loadUserIds()) {
    if (!(await isAllowedToApprove(userId, accessKey))) continue;
    const hasPin = (await loadPinRecord(userId)) !== null;
    approvers.push({ userId, hasPin, isOwner: await isOwner(userId) });
  }
  return approvers.sort((a, b) => Number(a.isOwner) - Number(b.isOwner));
}

/** Asks the backend whether this is a supervisor's PIN. The answer may not name the supervisor. */
export function authorizeSupervisor(
  pin: string,
  refuse: RefuseFunction = refuseAndCountFailure,
): Promise<SupervisorResult> {
  return approveUnlessLocked(async () => {
    if (!hasBackend()) return refuseApproval("unconfigured");
    const digits = digitsOf(pin);
    if (!isSupervisorPin(digits)) return refuse("invalid");
    const answer = await sendPinToBackend(ApiPath.supervisorApprove, { pin: digits });
    if (!answer) return refuseApproval("offline");
    const isAccepted = answer !== "impatient" && answer.is === "taken";
    const { approved, approverId } = readRecord(isAccepted && answer.data);
    if (approved !== true) {
      return { ...refuse("denied"), isFinal: answer !== "impatient" };
    }
    const userId = readText(approverId).trim();
    return makeApprovalAndResetFailures(userId ? { userId } : {});
  });
}

function isSupervisorPin(digits: string): boolean {
  return digits.length >= MIN_PIN_DIGITS && digits.length <= 6;
}
