import { offlineFailure } from "../../backend/api/merchantRequest";
import type { WireResult } from "../../backend/api/requestResult";
import { KR_OP_STATUS, type MerchantOpPayload } from "../../backend/outbox/entries";
import { enqueueSync } from "../../backend/outbox/outbox";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { beStatusForLocal, isAlreadyCompleted } from "../sales/orderOperations";
import { pushOrderStatus } from "./merchantOrders";

type StatusReport = {
  /** The backend's id of the order. */
  serverId: number;
  /** The order's new status on this device. */
  status: "Diproses" | "Selesai";
  /**
   * True if the kitchen has begun to cook the order. Otherwise "Diproses" only means that the order
   * was accepted.
   */
  isCooking?: boolean;
  /** The last status that the backend has sent for this order, such as "ACCEPTED". */
  known?: string;
  /**
   * The sales number. An online order has none: for it, this is the order's id on this device. If
   * the kitchen doesn't know the sales number, this is the number of its ticket.
   */
  salesNum: string;
  /**
   * The number of an online order; missing for any other order. If the backend refuses the queued
   * status later, the cashier is told.
   */
  onlineNo?: string;
};

/**
 * Whether the backend's error code means that it doesn't allow this change of the order's status.
 * Usually the order already has a later status, or it is finished.
 */
export const isImpossibleStatusChange = (code = "") => /TRANSITION|VALIDATION|CLOSED/i.test(code);

/**
 * Sends the order's status to the backend. If that fails, or if an earlier status of this order is
 * still queued, the status is queued and sent later. It isn't queued if the order is already
 * finished in the backend. It isn't queued either if the backend refuses the status of an online
 * order, because the cashier then decides again.
 */
export async function reportOrderStatus(report: StatusReport): Promise<WireResult<unknown>> {
  const { serverId, known = "" } = report;
  const { first, target } = statusesToSend(report);
  // If an earlier status of this order is still queued, this one is queued after it. The backend
  // refuses a status that comes too early.
  if (findUnsentItems(KR_OP_STATUS, { serverId }).length > 0) return queueOrderStatus(report);

  if (first) {
    const firstResult = await pushOrderStatus(serverId, first);
    if (!firstResult.ok && isAlreadyCompleted(firstResult)) return firstResult;
    // If the backend refuses the first status, another device may already have sent it. Then the
    // answer to the second status decides.
    if (!firstResult.ok && firstResult.reason !== "rejected") return queueOrderStatus(report);
  }
  const result = await pushOrderStatus(serverId, target, { current: first ? "" : known });
  // If the backend refuses the status of an online order, the cashier decides again. A status from
  // the kitchen may only have come too early, so it is queued.
  const isAccepted = result.ok || isAlreadyCompleted(result);
  const isLeftToCashier = !result.ok && result.reason === "rejected" && report.onlineNo;
  if (!isAccepted && !isLeftToCashier) queueOneStatus(report, target);
  return result;
}

/**
 * The statuses to send: `first`, if there is one, and then `target`. The backend accepts
 * IN_PROGRESS only after ACCEPTED, and READY only after IN_PROGRESS.
 */
function statusesToSend(report: StatusReport): { first?: string; target: string } {
  const { status, known = "", isCooking } = report;
  const target = beStatusForLocal(status) ?? "ACCEPTED";
  if (target === "ACCEPTED") {
    return isCooking ? { first: target, target: "IN_PROGRESS" } : { target };
  }
  const isBegun = ["IN_PROGRESS", "READY"].includes(known.toUpperCase());
  return isBegun ? { target } : { first: "IN_PROGRESS", target };
}

/** Queues the order's status for the next push, without trying to send it now. */
export function queueOrderStatus(report: StatusReport): WireResult<never> {
  const { first, target } = statusesToSend(report);
  if (first) queueOneStatus(report, first);
  queueOneStatus(report, target);
  return offlineFailure();
}

function queueOneStatus({ serverId, salesNum, onlineNo }: StatusReport, target: string): void {
  const payload: MerchantOpPayload = {
    op: KR_OP_STATUS,
    serverId,
    target,
    salesNum,
    at: new Date().toISOString(),
    ...(onlineNo && { awaitedNo: onlineNo }),
  };
  enqueueSync("other", payload);
}
