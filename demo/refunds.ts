import { readList, readRecord, readText, readWhole } from "../src/base/reading";
import { roundHalfUp } from "../src/base/rounding";
import { inCash, openDrawerAt } from "./cashRegister";
import { giveBackToStock, takeFromStock } from "./menu/catalogue";
import type { Merchant } from "./merchant";
import {
  changesOf,
  type DemoOrder,
  type DemoOrderItem,
  lineDiscountOf,
  readVoidId,
  voidIdsOf,
} from "./orders";
import type { RouteRequest } from "./route";
import { findPlace } from "./terminals";

const sum = (amounts: readonly number[]) => amounts.reduce((all, amount) => all + amount, 0);

export const refundedOf = ({ refunds }: Pick<DemoOrder, "refunds">) =>
  sum(refunds.map(({ amount }) => amount));

/** What is paid of an order, less what was given back. */
export const leftOf = ({ payments, refunds }: DemoOrder) =>
  sum(payments.map(({ amount }) => amount)) - refundedOf({ refunds });

/** Out of the drawer that is open where somebody has asked for it: another till may have sold it. */
export function giveBack(
  order: DemoOrder,
  amount: number,
  merchant: Merchant,
  { headers }: RouteRequest,
): void {
  if (amount <= 0) return;
  const { payments, refunds } = order;
  const terminalId = findPlace(merchant, readText(headers["x-terminal-code"]))?.terminal.id ?? "";
  const { sessions } = merchant.cashRegister;
  const paidInto = payments.at(-1)?.cashSessionId;
  // What was counted stays as it was.
  const open = sessions.find(({ id, status }) => id === paidInto && status === "OPEN");
  const drawer = openDrawerAt(merchant.cashRegister, terminalId) ?? open;
  // Cash goes back first, and stays so however the sale is corrected later.
  const left = sum(payments.map(inCash)) - sum(refunds.map(({ cash }) => cash));
  const cash = Math.max(0, Math.min(amount, left));
  order.refunds = [...refunds, { amount, cash, ...(drawer && { cashSessionId: drawer.id }) }];
}

/** A till has taken back all of a sale. */
export function refundSale(order: DemoOrder, merchant: Merchant, request: RouteRequest): void {
  if (order.status !== "CANCELLED") {
    giveBackToStock(merchant.catalogue, { ...order, items: dishesLeft(order, merchant) });
  }
  giveBack(order, leftOf(order), merchant, request);
  Object.assign(order, { status: "CANCELLED", paymentStatus: "VOIDED" });
}

/**
 * A till has taken back dishes of a sale, and their money if it was paid: each piece once, whoever asks again.
 * `before`: what was left until then.
 */
export function refundDishes(
  order: DemoOrder,
  before: readonly SoldDish[],
  merchant: Merchant,
  request: RouteRequest,
): void {
  const dishes = dishesLeft(order, merchant);
  if (order.status !== "CANCELLED") {
    giveBackToStock(merchant.catalogue, { ...order, items: before });
    takeFromStock(merchant.catalogue, { ...order, items: dishes });
  }
  if (order.paymentStatus !== "PAID") return;
  const paid = leftOf(order);
  // With the last dish the charges go back too.
  const isAll = dishes.length === 0;
  const worth = worthOf(before) - worthOf(dishes);
  giveBack(order, isAll ? paid : Math.min(worth, paid), merchant, request);
  if (isAll) Object.assign(order, { status: "CANCELLED", paymentStatus: "VOIDED" });
}

/** `worth`: what the guests have paid for them. */
type SoldDish = DemoOrderItem & { worth: number };

export const worthOf = (dishes: readonly SoldDish[]) => sum(dishes.map(({ worth }) => worth));

/** What tills have not taken back of an order's dishes. */
export function dishesLeft(
  order: DemoOrder,
  merchant: Pick<Merchant, "saleChanges">,
): readonly SoldDish[] {
  const voided = new Map<string, number>();
  const voids = changesOf(order, merchant).filter(({ action }) => action === "void");
  for (const line of voids.flatMap(({ voidLines }) => readList(voidLines))) {
    const { id, qty } = readRecord(line);
    const voidId = readVoidId(readText(id));
    voided.set(voidId, (voided.get(voidId) ?? 0) + readWhole(qty));
  }
  return order.items.flatMap((item) => {
    let { quantity } = item;
    for (const voidId of voidIdsOf(item)) {
      const gone = Math.min(quantity, voided.get(voidId) ?? 0);
      voided.set(voidId, (voided.get(voidId) ?? 0) - gone);
      quantity -= gone;
    }
    const soldFor = item.unitPrice * item.quantity - lineDiscountOf(item);
    const worth = roundHalfUp((soldFor * quantity) / item.quantity);
    return quantity > 0 ? [{ ...item, quantity, worth }] : [];
  });
}
