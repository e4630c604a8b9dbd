import { type JsonRecord, readText } from "../../base/reading";
import { isSafeAddress } from "../../base/safeAddress";
import type { PaidWith } from "../payment/backendMethod";

/** What may be done to an order that the merchant's backend knows, now or later from the outbox. */

// The `op` of a waiting operation. They are stored, so they never change.
export const KR_OP_SETTLE = "pos-settle";
export const KR_OP_REFUND = "pos-refund";
export const KR_OP_CANCEL = "pos-cancel";
export const KR_OP_VOID = "pos-void";
export const KR_OP_STATUS = "pos-status";
export const KR_OP_RESV_CANCEL = "booking-server-cancel";
export const KR_OP_MOVE_TABLE = "move-table-kr";

/** The address of the picture that proves a payment; undefined for one that others could listen in on. */
export function readProofUrl(url: unknown): string | undefined {
  const address = readText(url).trim();
  return address.length <= 2048 && isSafeAddress(address) ? address : undefined;
}

/** An operation as it waits in the outbox. It never holds a PIN. */
export type MerchantOpPayload = {
  /** The backend's id of the order or, for `KR_OP_RESV_CANCEL`, of the reservation. */
  serverId: number | string;
  /** When it was queued, as ISO time. */
  at: string;
  salesNum?: string;
} & (
  | {
      op: typeof KR_OP_SETTLE;
      /** The backend's name of the method. */
      method: string;
      /** Of what was paid in several ways, the parts. */
      payments?: PaidWith[];
      amountPaid: number;
      tipAmount?: number;
      voucherCode?: string;
      customerId?: number;
      cashSessionId?: number;
      proofUrl?: string;
      /** The payment is booked once under this key; without it, under the id of the outbox item. */
      clientId?: string;
    }
  | { op: typeof KR_OP_REFUND; reason?: string; amount?: number; ofVoid?: true }
  | {
      op: typeof KR_OP_CANCEL | typeof KR_OP_VOID;
      reason?: string;
      /** A sale was voided: what is refused is tried as `stepAfterRefusal` says. */
      ofVoid?: true;
    }
  | { op: typeof KR_OP_RESV_CANCEL; reason?: string }
  | { op: typeof KR_OP_STATUS; target: string; note?: string; reason?: string }
  | { op: typeof KR_OP_MOVE_TABLE; to: string }
);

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

/** What the backend calls the status that an online order has on this device. */
export function beStatusForLocal(status: string): "ACCEPTED" | "READY" | null {
  if (status === "Diproses") return "ACCEPTED";
  return status === "Selesai" ? "READY" : null;
}
