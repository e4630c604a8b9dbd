import { unwrap } from "../../backend/api/answers";
import type { ApiResult } from "../../backend/api/apiFetch";
import { ApiPath } from "../../backend/api/apiPath";
import { tr } from "../../base/i18n/lookup";
import { readRecord } from "../../base/reading";
import { ADMIN_ID } from "../../base/seedIds";
import { forgetPinFailures, verifyAttendancePin } from "../pins/attendancePin";
import { digitsOf, MIN_PIN_DIGITS } from "../pins/digits";
import { isPinChangeRequired } from "../pins/pinChange";
import { requireEscalationAccess } from "./accessRules";
import {
  accept,
  acceptAndReset,
  askBackend,
  hasBackend,
  refuse,
  refuseAndCount,
  type SupervisorResult,
  unlessLocked,
} from "./approval";

/** A supervisor consents by PIN alone. */

/** Decided on the device: whose PIN it is, and whether that person may do this. */
export function verifyLocalEscalation(pin: string, accessKey: string): Promise<SupervisorResult> {
  return judgeHere(pin, accessKey, async () => refuseAndCount("invalid"));
}

/**
 * As above, but a PIN that nobody here has is put to the backend, where it can be reached: an owner may never
 * have signed in on this device.
 */
export function verifyEscalation(pin: string, accessKey: string): Promise<SupervisorResult> {
  return judgeHere(pin, accessKey, async () => {
    const answer = await authorizeSupervisor(pin);
    if (answer.ok) forgetPinFailures();
    return isUnjudged(answer) ? refuseAndCount("invalid") : answer;
  });
}

const isUnjudged = ({ code }: SupervisorResult) => code === "offline" || code === "unconfigured";

function judgeHere(
  pin: string,
  accessKey: string,
  judgeStranger: () => Promise<SupervisorResult>,
): Promise<SupervisorResult> {
  return unlessLocked(async () => {
    const digits = digitsOf(pin);
    if (!isSupervisorPin(digits)) return refuseAndCount("invalid");
    const owner = await verifyAttendancePin(digits);
    if (owner.ok === null) return refuse("offline");
    if (!owner.ok) return judgeStranger();
    const { userId } = owner;
    if (userId === ADMIN_ID && (await isPinChangeRequired(userId))) {
      return refuseAndCount("denied", tr("sup_default_deny"));
    }
    const access = await requireEscalationAccess(userId, accessKey);
    return access.ok ? accept({ userId }) : refuseAndCount("denied");
  });
}

/** Decided by the backend, which doesn't say who it was. */
export function authorizeSupervisor(pin: string): Promise<SupervisorResult> {
  return unlessLocked(async () => {
    if (!hasBackend()) return refuse("unconfigured");
    const digits = digitsOf(pin);
    if (!isSupervisorPin(digits)) return refuseAndCount("invalid");
    const answer = await askBackend(ApiPath.supervisorApprove, { pin: digits });
    if (!answer || hasNotJudged(answer)) return refuse("offline");
    const { success, data } = unwrap(answer.data);
    const isApproved = answer.ok && success && readRecord(data).approved === true;
    return isApproved ? acceptAndReset() : refuseAndCount("denied");
  });
}

/**
 * A backend that is down, or lacks the route, says nothing about the PIN. One that asks for patience
 * (429) does: whoever tries PINs until it has enough must not get through on the device instead.
 */
function hasNotJudged({ status }: ApiResult): boolean {
  return status === 404 || status >= 500;
}

function isSupervisorPin(digits: string): boolean {
  return digits.length >= MIN_PIN_DIGITS && digits.length <= 6;
}
