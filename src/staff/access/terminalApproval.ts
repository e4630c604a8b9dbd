/**
 * Asks the backend to approve one action on this terminal, with the id and the PIN of a supervisor.
 * The backend stores the approval.
 */

import { ApiPath, fillPath } from "../../backend/api/apiPath";
import type { ClassifiedAnswer } from "../../backend/api/classifyAnswer";
import { tr } from "../../base/i18n/lookup";
import { readRecord, readText } from "../../base/reading";
import { getTerminal } from "../../session/binding";
import { digitsOf } from "../pins/digits";
import {
  approveUnlessLocked,
  hasBackend,
  makeApprovalAndResetFailures,
  refuseAndCountFailure,
  refuseAndLockApprovals,
  refuseApproval,
  type SupervisorResult,
  sendPinToBackend,
} from "./approval";

export const SUPERVISOR_ACTION_COMPLIMENT_SETTLE = "COMPLIMENT_SETTLE";
export const SUPERVISOR_ACTION_ORDER_VOID = "ORDER_VOID";
export const SUPERVISOR_ACTION_ORDER_REFUND = "ORDER_REFUND";

export const SUPERVISOR_V1_LIMITS = {
  actionMin: 1,
  actionMax: 64,
  refIdMax: 128,
  reasonMin: 1,
  reasonMax: 500,
} as const;

export type SupervisorV1Request = {
  /** The backend's id of the terminal. */
  terminalId: string;
  supervisorUserId: number;
  supervisorPin: string;
  action: string;
  /**
   * The id of the sale or order that is approved. It may be empty, but not for a "compliment" (a
   * free order).
   */
  refId: string;
  reason: string;
};

export function authorizeSupervisorV1(request: SupervisorV1Request): Promise<SupervisorResult> {
  return approveUnlessLocked(async () => {
    if (!hasBackend()) return refuseApproval("unconfigured");
    const terminalId = request.terminalId.trim();
    const { supervisorUserId } = request;
    const action = request.action.trim();
    const refId = request.refId.trim();
    const reason = request.reason.trim();
    if (terminalId === "") return refuseApproval("denied", tr("terminal_unbound_hint"));
    const problem = findFieldProblem({ supervisorUserId, action, refId, reason });
    if (problem) return refuseApproval("invalid", tr(problem));
    const supervisorPin = digitsOf(request.supervisorPin);
    if (!hasLength(supervisorPin, 4, 8)) return refuseAndCountFailure("invalid");

    const path = fillPath(ApiPath.supervisorApproveV1, { id: terminalId });
    const body = { supervisorUserId, supervisorPin, action, refId, reason };
    const answer = await sendPinToBackend(path, body);
    if (!answer) return refuseApproval("offline");
    if (answer === "impatient") return refuseAndLockApprovals();
    return answer.is === "taken" ? readApproval(answer.data, supervisorUserId) : toRefusal(answer);
  });
}

type Fields = Pick<SupervisorV1Request, "supervisorUserId" | "action" | "refId" | "reason">;

function findFieldProblem({ supervisorUserId, action, refId, reason }: Fields) {
  const { actionMin, actionMax, refIdMax, reasonMin, reasonMax } = SUPERVISOR_V1_LIMITS;
  const hasValidUserId = Number.isInteger(supervisorUserId) && supervisorUserId > 0;
  if (
    !hasValidUserId ||
    !hasLength(action, actionMin, actionMax) ||
    !hasLength(refId, 0, refIdMax)
  ) {
    return "sup_v1_badfield";
  }
  if (action === SUPERVISOR_ACTION_COMPLIMENT_SETTLE && !isDecimalOrderId(refId)) {
    return "sup_v1_refid_need";
  }
  return hasLength(reason, reasonMin, reasonMax) ? null : "sup_v1_badfield";
}

function readApproval(data: unknown, supervisorUserId: number): SupervisorResult {
  const approval = readRecord(data);
  const approvalId = readText(approval.approvalId).trim();
  const approvedAt = readText(approval.approvedAt).trim();
  if (approvalId === "") return refuseAndCountFailure("denied");
  return makeApprovalAndResetFailures({
    userId: String(supervisorUserId),
    approvalId,
    ...(approvedAt ? { approvedAt } : {}),
  });
}

function toRefusal({ code, message }: ClassifiedAnswer & { is: "refused" }): SupervisorResult {
  if (code === "SUPERVISOR_PIN_INVALID") return refuseAndCountFailure("invalid");
  if (code === "VALIDATION_ERROR")
    return refuseApproval("invalid", message || tr("sup_v1_badfield"));
  return refuseAndCountFailure("denied", message);
}

/** Whether the text can be the backend's id of an order. */
export function isDecimalOrderId(text: string): boolean {
  return /^[1-9][0-9]{0,18}$/.test(text.trim());
}

/** The backend's id of the terminal to which this device is bound. Empty if it is bound to none. */
export function getBoundSupervisorTerminalId(): string {
  return getTerminal().terminalIdBe ?? "";
}

function hasLength(text: string, min: number, max: number): boolean {
  return text.length >= min && text.length <= max;
}
