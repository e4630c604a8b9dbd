import { readList, readRecord, readText, readWhole } from "../src/base/reading";
import { roundHalfUp } from "../src/base/rounding";
import { inCash, openDrawerAt } from "./cashRegister";
import type { Merchant } from "./merchant";
import type { DemoOrder, DemoOrderItem } from "./orders";
import type { RouteRequest } from "./route";
import { findPlace } from "./terminals";

/** What is paid of an order, less what was given back. */
export const leftOf = ({ payments, refunded }: DemoOrder) =>
  payments.reduce((sum, { amount }) => sum + amount, 0) - refunded;

/**
 * Cash is given back first, out of the drawer that is open where somebody has asked for it: a sale of another
 * till may be voided there.
 */
export function giveCashBack(
  { payments, cashBack }: DemoOrder,
  amount: number,
  merchant: Merchant,
  { headers }: RouteRequest,
): void {
  const terminalId = findPlace(merchant, readText(headers["x-terminal-code"]))?.terminal.id ?? "";
  const drawer = openDrawerAt(merchant.cashRegister, terminalId);
  const taken = payments.reduce((sum, payment) => sum + inCash(payment), 0);
  const left = cashBack.reduce((sum, back) => sum - back.amount, taken);
  const cashSessionId = drawer?.id ?? payments.at(-1)?.cashSessionId;
  cashBack.push({ amount: Math.min(amount, left), cashSessionId });
}

/** A till has taken back dishes of a sale, and their money if it was paid. */
export function refundDishes(
  order: DemoOrder,
  voidLines: unknown,
  merchant: Merchant,
  request: RouteRequest,
): void {
  if (order.paymentStatus !== "PAID") return;
  const worth = readList(voidLines).reduce((sum: number, line) => {
    const { id, qty } = readRecord(line);
    const item = order.items.find(({ menuId }) => String(menuId) === readText(id));
    return sum + (item ? worthOf(item, readWhole(qty)) : 0);
  }, 0);
  const amount = Math.min(worth, leftOf(order));
  giveCashBack(order, amount, merchant, request);
  order.refunded += amount;
}

/** What the guests have paid for so many pieces of a line. Its discount stands among the notes. */
function worthOf({ quantity, unitPrice, notes }: DemoOrderItem, pieces: number): number {
  const discount = Number(/\bdisc-(\d+)$/.exec(notes)?.[1] ?? 0);
  const sold = unitPrice * quantity - discount;
  return sold - roundHalfUp(sold * (1 - Math.min(1, pieces / quantity)));
}
