import { offline } from "../../backend/api/merchantLane";
import type { WireResult } from "../../backend/api/wire";
import { KR_OP_STATUS, type MerchantOpPayload } from "../../backend/outbox/entries";
import { enqueueSync } from "../../backend/outbox/outbox";
import { findWaiting } from "../../backend/outbox/waiting";
import { beStatusForLocal, isFinishedThere } from "../sales/orderOperations";
import { pushOrderStatus } from "./merchantOrders";

type StatusReport = {
  /** The backend's id of the order. */
  serverId: number;
  /** What it has become here. */
  status: "Diproses" | "Selesai";
  /** A cook has begun with it, where a cashier only accepts it. */
  isCooking?: boolean;
  /** What the backend called it when it was last asked. */
  known?: string;
  /** The sale, or what the order is called here. */
  salesNum: string;
  /** Of an online order: its cashier is told when the merchant refuses the step later. */
  onlineNo?: string;
};

/** Whether a refusal means that the order is further than this device believes, or at its end. */
export const isImpossibleStep = (code = "") => /TRANSITION|VALIDATION|CLOSED/i.test(code);

/**
 * Tells the backend how far an order has got. What it hasn't taken waits in the outbox, unless the order is
 * finished there; the caller decides what a refusal means to the screen.
 */
export async function reportOrderStatus(report: StatusReport): Promise<WireResult<unknown>> {
  const { serverId, known = "" } = report;
  const { first, target } = wayOf(report);
  // Behind an earlier report, or the backend would refuse it as too early.
  if (findWaiting(KR_OP_STATUS, { serverId }).length > 0) return queueOrderStatus(report);

  if (first) {
    const begun = await pushOrderStatus(serverId, first);
    if (!begun.ok && isFinishedThere(begun)) return begun;
    // A refusal may only mean that somebody else has told it: then the next answer counts.
    if (!begun.ok && begun.reason !== "rejected") return queueOrderStatus(report);
  }
  const result = await pushOrderStatus(serverId, target, { current: first ? "" : known });
  // A cashier decides anew about what was refused. A cook's step may only have come before an earlier one.
  const isOver = result.ok || isFinishedThere(result);
  const isDecided = !result.ok && result.reason === "rejected" && report.onlineNo;
  if (!isOver && !isDecided) queueStep(report, target);
  return result;
}

/** An order is begun only after it was accepted, and becomes ready only after it was begun. */
function wayOf(report: StatusReport): { first?: string; target: string } {
  const { status, known = "", isCooking } = report;
  const target = beStatusForLocal(status) ?? "ACCEPTED";
  if (target === "ACCEPTED") {
    return isCooking ? { first: target, target: "IN_PROGRESS" } : { target };
  }
  const isBegun = ["IN_PROGRESS", "READY"].includes(known.toUpperCase());
  return isBegun ? { target } : { first: "IN_PROGRESS", target };
}

/** As `reportOrderStatus`, with the next push. */
export function queueOrderStatus(report: StatusReport): WireResult<never> {
  const { first, target } = wayOf(report);
  if (first) queueStep(report, first);
  queueStep(report, target);
  return offline();
}

function queueStep({ serverId, salesNum, onlineNo }: StatusReport, target: string): void {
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
