import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { attemptsLeft, isUnjudged } from "./approval";
import { verifyLocalEscalation } from "./supervisor";
import {
  authorizeSupervisorV1,
  SUPERVISOR_ACTION_COMPLIMENT_SETTLE,
  type SupervisorV1Request,
} from "./terminalApproval";

/** Who has consented to what. */
export type SupervisorApproval = {
  /** Under which the backend has recorded it; absent when the device decided alone. */
  approvalId?: string;
  approvedAt?: string;
  supervisorUserId: string;
  action: string;
  refId: string;
};

type ApprovalOutcome = { ok: true; approval: SupervisorApproval } | { ok: false; message: string };

/**
 * Asks the backend, and where there is none the device: does the PIN belong to somebody who may use
 * the access key? What is given away for free needs the backend.
 */
export async function approveAction(
  request: SupervisorV1Request,
  fallbackAccessKey: string,
): Promise<ApprovalOutcome> {
  const { action } = request;
  const refId = request.refId.trim();
  let answer = await authorizeSupervisorV1(request);
  if (isUnjudged(answer)) {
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
  const saysItself =
    code === "locked" || isUnjudged(answer) || message === fill(tr("sup_denied"), { n: left });
  return { ok: false, message: saysItself ? message : `${message} (${left} ${tr("cx_attempts")})` };
}
