/**
 * Rules for changing an order in the backend: which changes are allowed, and what follows if the
 * backend refuses one.
 */

import { KR_OP_CANCEL, KR_OP_REFUND, KR_OP_VOID } from "../../backend/outbox/entries";
import { type JsonRecord, readText } from "../../base/reading";
import { isSafeUrl } from "../../base/safeAddress";

/**
 * The address of the picture that proves a payment. Returns undefined if the address is missing,
 * too long or not safe (`isSafeUrl`).
 */
export function readProofUrl(url: unknown): string | undefined {
  const address = readText(url).trim();
  return address.length <= 2048 && isSafeUrl(address) ? address : undefined;
}

/**
 * The operation to try next if the backend refuses to cancel or void an order. `refusal`: the error
 * codes after which `next` is tried.
 */
const NEXT_OPERATIONS: Readonly<Record<string, { refusal: RegExp; next: string }>> = {
  [KR_OP_CANCEL]: { refusal: /CLOSED|COMPLETED|SETTLED|PAID|ALREADY/i, next: KR_OP_VOID },
  [KR_OP_VOID]: { refusal: /REFUND|CAPTURED|SETTLED|PAID|PAYMENT/i, next: KR_OP_REFUND },
};

/**
 * The `op` to try next if the backend has refused to cancel the order of a voided sale. Returns
 * undefined if there is nothing else to try. A rejected online order is queued under the same `op`
 * but without `ofVoid`, and is never refunded.
 */
export function nextOpAfterRefusal({ op, ofVoid }: JsonRecord, code = ""): string | undefined {
  const step = ofVoid ? NEXT_OPERATIONS[readText(op)] : undefined;
  return step?.refusal.test(code) ? step.next : undefined;
}

/**
 * Whether the backend refused to cancel an order because it doesn't have the order, so that nothing
 * is left to do. This only counts if the order's id came from the backend itself.
 */
export const isOrderMissing = ({ isFromAnswer }: JsonRecord, code = "") =>
  isFromAnswer === true && /NOT_FOUND/.test(code);

/**
 * The backend's order statuses, each with those to which a terminal may change it. Cancelling is a
 * separate operation.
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
 * Whether the backend refused a status because it has already completed the order. The backend may
 * complete an order as soon as it is paid. A message such as "payment not completed" doesn't count.
 */
export const isAlreadyCompleted = ({
  code = "",
  message = "",
}: {
  code?: string;
  message?: string;
}) =>
  /^ORDER_(ALREADY_)?COMPLETED$/i.test(code) ||
  (/CLOSED|TRANSITION/i.test(code) &&
    /(?<!(not|belum) )\b(completed|finished|selesai)\b/i.test(message));

/** The statuses that the kitchen reports for an order, in this sequence. */
export const KITCHEN_STEPS: readonly string[] = ["ACCEPTED", "IN_PROGRESS", "READY"];

/**
 * The backend's status for an order's status on this device; null if that status isn't reported.
 */
export function beStatusForLocal(status: string): "ACCEPTED" | "READY" | null {
  if (status === "Diproses") return "ACCEPTED";
  return status === "Selesai" ? "READY" : null;
}
