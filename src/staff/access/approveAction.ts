import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { attemptsLeft, isApprovalUndecided } from "./approval";
import { verifyLocalEscalation } from "./supervisor";
import {
  authorizeSupervisorV1,
  SUPERVISOR_ACTION_COMPLIMENT_SETTLE,
  type SupervisorV1Request,
} from "./terminalApproval";

/**
 * Which supervisor has approved which action. `refId`: the id of the sale or order; empty if none
 * was given.
 */
export type SupervisorApproval = {
  /** The id under which the backend has stored the approval; absent if the device decided. */
  approvalId?: string;
  approvedAt?: string;
  supervisorUserId: string;
  action: string;
  refId: string;
};

type ActionApprovalResult =
  { ok: true; approval: SupervisorApproval } | { ok: false; message: string };

/**
 * Asks the backend to approve an action with a supervisor's PIN. If there is no usable answer, the
 * device checks the PIN, and whether access rules allow the supervisor the action
 * `fallbackAccessKey`. Only the backend can approve a free order (a "compliment").
 */
export async function approveAction(
  request: SupervisorV1Request,
  fallbackAccessKey: string,
): Promise<ActionApprovalResult> {
  const { action } = request;
  const refId = request.refId.trim();
  let answer = await authorizeSupervisorV1(request);
  if (isApprovalUndecided(answer)) {
    if (action === SUPERVISOR_ACTION_COMPLIMENT_SETTLE) {
      return { ok: false, message: tr("xp_compliment_offline") };
    }
    const { supervisorPin, supervisorUserId } = request;
    answer = await verifyLocalEscalation(
      supervisorPin,
      fallbackAccessKey,
      String(supervisorUserId),
    );
  }
  if (answer.ok) {
    const { userId: supervisorUserId = "", approvalId, approvedAt } = answer;
    const record = { ...(approvalId ? { approvalId } : {}), ...(approvedAt ? { approvedAt } : {}) };
    return { ok: true, approval: { ...record, supervisorUserId, action, refId } };
  }
  const { code, message } = answer;
  const left = attemptsLeft();
  const isMessageComplete =
    code === "locked" ||
    isApprovalUndecided(answer) ||
    message === fillPlaceholders(tr("sup_denied"), { n: left });
  return {
    ok: false,
    message: isMessageComplete ? message : `${message} (${left} ${tr("cx_attempts")})`,
  };
}
