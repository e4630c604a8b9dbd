import { readList, readRecord, readText, readWhole } from "../src/base/reading";
import { roundHalfUp } from "../src/base/rounding";
import { cashPartOf, findOpenCashSession } from "./cashRegister";
import { giveBackToStock, takeFromStock } from "./menu/catalogue";
import type { Merchant } from "./merchant";
import {
  type DemoOrder,
  type DemoOrderItem,
  dishIdsForVoid,
  lineDiscountOf,
  reportedChangesOf,
  toDishIdForVoid,
} from "./orders";
import type { RouteRequest } from "./route";
import { findBranchTerminal } from "./terminals";

const sum = (amounts: readonly number[]) => amounts.reduce((all, amount) => all + amount, 0);

export const refundedOf = ({ refunds }: Pick<DemoOrder, "refunds">) =>
  sum(refunds.map(({ amount }) => amount));

/** What guests have paid for the order, minus refunds. */
export const netPaidOf = ({ payments, refunds }: DemoOrder) =>
  sum(payments.map(({ amount }) => amount)) - refundedOf({ refunds });

/**
 * Refunds an amount: first in cash, up to what was paid in cash. The cash comes out of the open
 * drawer of the till that sends the request, even if another till sold the order. If that till has
 * no open drawer, the cash comes out of the drawer that got the last payment, unless that drawer is
 * closed.
 */
export function refundAmount(
  order: DemoOrder,
  amount: number,
  merchant: Merchant,
  { headers }: RouteRequest,
): void {
  if (amount <= 0) return;
  const { payments, refunds } = order;
  const terminalId =
    findBranchTerminal(merchant, readText(headers["x-terminal-code"]))?.terminal.id ?? "";
  const { sessions } = merchant.cashRegister;
  const lastPaymentSessionId = payments.at(-1)?.cashSessionId;
  // A closed drawer was counted already, so its cash must not change.
  const open = sessions.find(({ id, status }) => id === lastPaymentSessionId && status === "OPEN");
  const drawer = findOpenCashSession(merchant.cashRegister, terminalId) ?? open;
  const left = sum(payments.map(cashPartOf)) - sum(refunds.map(({ cash }) => cash));
  const cash = Math.max(0, Math.min(amount, left));
  // The amount of cash is stored, so that it stays the same if the payment's method is corrected
  // later.
  order.refunds = [...refunds, { amount, cash, ...(drawer && { cashSessionId: drawer.id }) }];
}

/**
 * Cancels a sale that a till has voided, refunds what its guests have paid, and puts its dishes
 * back into stock.
 */
export function refundVoidedSale(
  order: DemoOrder,
  merchant: Merchant,
  request: RouteRequest,
): void {
  if (order.status !== "CANCELLED") {
    giveBackToStock(merchant.catalogue, { ...order, items: unvoidedDishesOf(order, merchant) });
  }
  refundAmount(order, netPaidOf(order), merchant, request);
  Object.assign(order, { status: "CANCELLED", paymentStatus: "VOIDED" });
}

/**
 * Puts dishes that a till has voided back into stock, and refunds them if the sale was paid. With
 * the last dish of a paid sale, refunds all that is left of the payment, and cancels the sale.
 * `before`: the dishes that weren't void before this report. Only the difference is refunded, so a
 * dish that is voided twice is refunded once.
 */
export function refundDishes(
  order: DemoOrder,
  before: readonly SoldDish[],
  merchant: Merchant,
  request: RouteRequest,
): void {
  const dishes = unvoidedDishesOf(order, merchant);
  if (order.status !== "CANCELLED") {
    giveBackToStock(merchant.catalogue, { ...order, items: before });
    takeFromStock(merchant.catalogue, { ...order, items: dishes });
  }
  if (order.paymentStatus !== "PAID") return;
  const paid = netPaidOf(order);
  // With the last dish, tax and charges are refunded too.
  const isEverythingVoid = dishes.length === 0;
  const worth = worthOf(before) - worthOf(dishes);
  refundAmount(order, isEverythingVoid ? paid : Math.min(worth, paid), merchant, request);
  if (isEverythingVoid) Object.assign(order, { status: "CANCELLED", paymentStatus: "VOIDED" });
}

/** A dish of an order. `worth`: its price for all pieces, minus the line's discount. */
type SoldDish = DemoOrderItem & { worth: number };

export const worthOf = (dishes: readonly SoldDish[]) => sum(dishes.map(({ worth }) => worth));

/**
 * The order's dishes, without those that tills have voided one by one. If the whole order was
 * voided, its dishes are still returned.
 */
export function unvoidedDishesOf(
  order: DemoOrder,
  merchant: Pick<Merchant, "saleChanges">,
): readonly SoldDish[] {
  const voided = new Map<string, number>();
  const voids = reportedChangesOf(order, merchant).filter(({ action }) => action === "void");
  for (const line of voids.flatMap(({ voidLines }) => readList(voidLines))) {
    const { id, qty } = readRecord(line);
    const voidId = toDishIdForVoid(readText(id));
    voided.set(voidId, (voided.get(voidId) ?? 0) + readWhole(qty));
  }
  return order.items.flatMap((item) => {
    let { quantity } = item;
    for (const voidId of dishIdsForVoid(item)) {
      const voidedQuantity = Math.min(quantity, voided.get(voidId) ?? 0);
      voided.set(voidId, (voided.get(voidId) ?? 0) - voidedQuantity);
      quantity -= voidedQuantity;
    }
    const linePrice = item.unitPrice * item.quantity - lineDiscountOf(item);
    const worth = roundHalfUp((linePrice * quantity) / item.quantity);
    return quantity > 0 ? [{ ...item, quantity, worth }] : [];
  });
}
