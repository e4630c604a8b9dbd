import { isRefusedAsInvalid } from "../../backend/api/answers";
import type { JsonRecord } from "../../base/reading";
import { isCash } from "./isCash";
import { WALLET_WORDS } from "./wallets";

export const BACKEND_METHODS = [
  "CASH_ON_COUNTER",
  "CARD_ON_COUNTER",
  "QRIS",
  "SPLIT",
  "COMPLIMENT",
] as const;

type BackendMethod = (typeof BACKEND_METHODS)[number];

/**
 * The backend's name for a payment method of this device. Returns null if the backend has no such
 * method, for example for a member's deposit.
 */
export function mapPayMethodToBe(label: string): BackendMethod | null {
  const name = label.toLowerCase().replace(/[^a-z]/g, "");
  if (isCash(name)) return "CASH_ON_COUNTER";
  if (WALLET_WORDS.test(name)) return "QRIS";
  if (/edc|card|debit|kredit|noncash|nontunai|kartu/.test(name)) return "CARD_ON_COUNTER";
  if (/split|bagi|gabung/.test(name)) return "SPLIT";
  return /comp|gratis|kompli/.test(name) ? "COMPLIMENT" : null;
}

const LOCAL_METHOD_NAMES = new Map([
  ["", "Tunai"],
  ["CASH_ON_COUNTER", "Tunai"],
  ["CASH", "Tunai"],
  ["TUNAI", "Tunai"],
  ["CARD_ON_COUNTER", "Kartu"],
  ["CARD", "Kartu"],
  ["KARTU", "Kartu"],
  ["QRIS", "QRIS"],
  ["SPLIT", "Split"],
  ["COMPLIMENT", "Kompliment"],
]);

/**
 * This device's name for a payment method of the backend. Returns an unknown method as it is. An
 * empty one counts as cash.
 */
export function nameOfBackendMethod(backendName: string): string {
  const method = backendName.trim();
  return LOCAL_METHOD_NAMES.get(method.toUpperCase()) ?? method;
}

/** One payment of a sale, or a refund with a negative amount. */
export type MethodAmount = { method: string; amount: number };

/**
 * How a sale was paid, in the backend's terms. Several methods together are "SPLIT" with a list of
 * the parts, so that the backend can count the cash in the drawer. `closedWith`: the method that
 * counts if `payments` names none. Returns null if the backend has no name for any of the methods:
 * such a sale isn't settled there.
 */
export function toBackendPayments(
  closedWith: string,
  payments: readonly MethodAmount[] = [],
): { method: BackendMethod; payments?: MethodAmount[] } | null {
  // The payments of a pulled sale may have no method.
  const paid = subtractRefunds(payments).filter(({ method }) => method !== "");
  const methods = new Set(paid.map(({ method }) => mapPayMethodToBe(method)));
  if (methods.size > 1) {
    const nameOf = (method: string) => mapPayMethodToBe(method) ?? method;
    const parts = paid.map(({ method, amount }) => ({ method: nameOf(method), amount }));
    return { method: "SPLIT", payments: parts };
  }
  const [method = mapPayMethodToBe(closedWith)] = methods;
  return method && { method };
}

/**
 * Removes the list of parts from a payment that the backend has refused as invalid. Some backends
 * don't know that list, and "SPLIT" alone is enough for them. Send the result under the same
 * idempotency key, so that the payment is booked only once. Returns null if the payment has no such
 * list, or if it was refused for another reason.
 */
export function withoutPaymentParts(
  { payments, ...payment }: JsonRecord,
  refusal: { status: number; body: unknown },
): JsonRecord | null {
  return payments && isRefusedAsInvalid(refusal) ? payment : null;
}

/** Subtracts refunds from the payments: first from cash, last from members' deposits. */
export function subtractRefunds(payments: readonly MethodAmount[]): MethodAmount[] {
  const paid = payments.filter(({ amount }) => amount > 0).map((payment) => ({ ...payment }));
  let refund = payments.reduce((sum, { amount }) => sum + Math.max(0, -amount), 0);
  const rank = ({ method }: MethodAmount) => {
    if (/deposit/i.test(method)) return 3;
    const name = mapPayMethodToBe(method);
    return name === "CASH_ON_COUNTER" ? 0 : name ? 1 : 2;
  };
  for (const payment of [...paid].sort((a, b) => rank(a) - rank(b))) {
    const refunded = Math.min(refund, payment.amount);
    payment.amount -= refunded;
    refund -= refunded;
  }
  return paid.filter(({ amount }) => amount > 0);
}
