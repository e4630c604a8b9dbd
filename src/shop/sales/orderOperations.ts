/** What may be done to an order that the merchant's backend knows, now or later from the outbox. */

import { KR_OP_CANCEL, KR_OP_REFUND, KR_OP_VOID } from "../../backend/outbox/entries";
import { type JsonRecord, readText } from "../../base/reading";
import { isSafeAddress } from "../../base/safeAddress";

/** The address of the picture that proves a payment; undefined for one that others could listen in on. */
export function readProofUrl(url: unknown): string | undefined {
  const address = readText(url).trim();
  return address.length <= 2048 && isSafeAddress(address) ? address : undefined;
}

/** By what a refusal is called, it asks for another way to take an order back. */
const STEPS_BACK: Readonly<Record<string, { refusal: RegExp; next: string }>> = {
  [KR_OP_CANCEL]: { refusal: /CLOSED|COMPLETED|SETTLED|PAID|ALREADY/i, next: KR_OP_VOID },
  [KR_OP_VOID]: { refusal: /REFUND|CAPTURED|SETTLED|PAID|PAYMENT/i, next: KR_OP_REFUND },
};

/**
 * The `op` that a voided sale needs instead of the refused one; undefined when the refusal is the last
 * word for now. An online order that was rejected waits under the same `op`, and is never refunded.
 */
export function stepAfterRefusal({ op, ofVoid }: JsonRecord, code = ""): string | undefined {
  const step = ofVoid ? STEPS_BACK[readText(op)] : undefined;
  return step?.refusal.test(code) ? step.next : undefined;
}

/** Whether there is nothing to take back: the backend's own answer has named an order that it doesn't have. */
export const isNoOrder = ({ isFromAnswer }: JsonRecord, code = "") =>
  isFromAnswer === true && /NOT_FOUND/.test(code);

/**
 * The backend's order statuses, and where a terminal may move an order from each. Cancelling is an
 * operation of its own.
 */
export const ALLOWED_BE_TRANSITIONS: Readonly<Record<string, readonly string[]>> = {
  PENDING: ["ACCEPTED"],
  ACCEPTED: ["IN_PROGRESS"],
  IN_PROGRESS: ["READY"],
  READY: ["COMPLETED", "SHIPPED"],
  SHIPPED: ["COMPLETED"],
  COMPLETED: [],
  CANCELLED: [],
};

export function isAllowedBeTransition(from: string, to: string): boolean {
  const [start = "", end = ""] = [from, to].map((status) => status.trim().toUpperCase());
  return ALLOWED_BE_TRANSITIONS[start]?.includes(end) ?? false;
}

/**
 * Whether a step was refused because the order is finished there, as the merchant may take it for once it is paid.
 * A refusal may speak of something else that isn't completed, such as the payment.
 */
export const isFinishedThere = ({ code = "", message = "" }: { code?: string; message?: string }) =>
  /^ORDER_(ALREADY_)?COMPLETED$/i.test(code) ||
  (/CLOSED|TRANSITION/i.test(code) &&
    /(?<!(not|belum) )\b(completed|finished|selesai)\b/i.test(message));

/** What a kitchen tells of an order, one after the other. */
export const KITCHEN_STEPS: readonly string[] = ["ACCEPTED", "IN_PROGRESS", "READY"];

/** What the backend calls the status that an online order has on this device. */
export function beStatusForLocal(status: string): "ACCEPTED" | "READY" | null {
  if (status === "Diproses") return "ACCEPTED";
  return status === "Selesai" ? "READY" : null;
}
