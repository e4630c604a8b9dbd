/**
 * Moves dishes from one order to another when guests change tables. Moved dishes stay on the
 * kitchen ticket of their first order, so that nobody cooks them twice. If the first order is
 * cancelled before its ticket is ready, they go to the ticket of their new order.
 */

import { type JsonRecord, readList, readRecord, readText, readWhole } from "../src/base/reading";
import { roundHalfUp } from "../src/base/rounding";
import { giveBackToStock } from "./menu/catalogue";
import type { Merchant } from "./merchant";
import { type DemoOrder, type DemoOrderItem, lineDiscountOf, newOrder } from "./orders";
import { unvoidedDishesOf } from "./refunds";

export function moveOrderDishes(body: JsonRecord, merchant: Merchant): void {
  const { orders, expected } = merchant;
  const findOrder = (orderId: unknown, number: unknown) =>
    orders.find(({ id }) => id === orderId) ??
    [...orders, ...expected].find(({ orderNumber }) => orderNumber === number);
  const from = findOrder(body.fromOrderId, body.fromSalesNum);
  // `from` isn't reported yet. Its till will report the dishes as part of their new order.
  if (!from) return;
  const to =
    findOrder(body.toOrderId, body.toSalesNum) ?? addPlaceholderOrder(from, body, merchant);
  to.tableNumber = readText(body.toTableNo);
  if (to === from) return;

  for (const line of readList(body.moveLines)) {
    const { id, name, qty, left, joined } = readRecord(line);
    const isMatch = (item: DemoOrderItem) =>
      item.menuId ? String(item.menuId) === id : item.name === name;
    const countPieces = (order: DemoOrder) =>
      unvoidedDishesOf(order, merchant)
        .filter(isMatch)
        .reduce((sum, { quantity }) => sum + quantity, 0);
    // After an outage, the till may report the new order before it reports the move. The new order
    // then contains the moved dishes already, except voided ones.
    const isAlreadyIncluded =
      !body.toOrderId && countPieces(to) > readWhole(joined) - readWhole(qty);
    // `left`: how many pieces of the dish remain in `from`, according to the till. Only pieces
    // beyond that number are moved, so a repeated report moves nothing twice.
    const movedCount = Math.max(0, Math.min(readWhole(qty), countPieces(from) - readWhole(left)));
    for (const item of removeItems(from, isMatch, movedCount)) {
      // A placeholder order (id 0) has no kitchen ticket yet.
      const { cookedFor = from.id || undefined } = item;
      const moved = { ...item, cookedFor };
      if (!isAlreadyIncluded || !markAsMoved(moved, to, merchant)) to.items.push(moved);
      const firstOrder = orders.find((order) => order.id === cookedFor);
      if (firstOrder !== to) firstOrder?.movedTo.add(to);
    }
  }
}

/** Adds a placeholder for an order that its till hasn't reported yet. */
function addPlaceholderOrder(
  { branchId }: DemoOrder,
  { toSalesNum }: JsonRecord,
  { expected }: Merchant,
) {
  const order = newOrder({ id: 0, branchId, source: "POS", orderNumber: readText(toSalesNum) });
  expected.push(order);
  return order;
}

/**
 * Merges a till's new order with its placeholder, if there is one, and returns the order to store.
 * The new order already contains the dishes that were moved to the placeholder, so these are marked
 * as moved instead of added.
 */
export function mergeWithPlaceholder(order: DemoOrder, merchant: Merchant): DemoOrder {
  const { expected } = merchant;
  const isMatch = ({ branchId, orderNumber }: DemoOrder) =>
    branchId === order.branchId && orderNumber === order.orderNumber;
  const index = expected.findIndex(isMatch);
  const [placeholder] = index < 0 ? [] : expected.splice(index, 1);
  if (!placeholder) return order;
  for (const item of placeholder.items) markAsMoved(item, order, merchant);
  return Object.assign(placeholder, order);
}

/**
 * Finds a moved dish among those that a till has reported for an order, and stores in it which
 * order's kitchen ticket has the dish. Also puts the dish back into stock, because the report of
 * the order takes it out a second time. Returns false if the order doesn't contain the dish.
 */
function markAsMoved(moved: DemoOrderItem, order: DemoOrder, { catalogue }: Merchant): boolean {
  const { menuId, name, quantity, cookedFor } = moved;
  const isSame = (item: DemoOrderItem) =>
    !item.cookedFor && item.menuId === menuId && item.name === name;
  const items = removeItems(order, isSame, quantity).map((item) => ({ ...item, cookedFor }));
  order.items.push(...items);
  giveBackToStock(catalogue, { ...order, items });
  return items.length > 0;
}

/**
 * Removes up to `wanted` pieces from an order and returns them. If a line is divided, each part
 * keeps its share of the discount.
 */
function removeItems(
  order: DemoOrder,
  isMatch: (item: DemoOrderItem) => boolean,
  wanted: number,
): DemoOrderItem[] {
  let left = wanted;
  const removed: DemoOrderItem[] = [];
  order.items = order.items.flatMap((item) => {
    const quantity = isMatch(item) ? Math.min(left, item.quantity) : 0;
    if (quantity === 0) return [item];
    left -= quantity;
    const discount = roundHalfUp((lineDiscountOf(item) * quantity) / item.quantity);
    removed.push(withDiscount({ ...item, quantity }, discount));
    const rest = { ...item, quantity: item.quantity - quantity };
    return rest.quantity > 0 ? [withDiscount(rest, lineDiscountOf(item) - discount)] : [];
  });
  return removed;
}

const withDiscount = (item: DemoOrderItem, discount: number): DemoOrderItem => ({
  ...item,
  notes: item.notes.replace(/\bdisc-\d+$/, `disc-${discount}`),
});

/**
 * Whether the order's own kitchen ticket has any of the order's dishes. Dishes that were moved to
 * this order may be on the ticket of their first order.
 */
export const hasOwnTicket = ({ id, items }: DemoOrder) =>
  items.some(({ cookedFor = id }) => cookedFor === id);

/** Puts the dishes that were moved from this order on the kitchen tickets of their new orders. */
export function moveDishesToNewTickets({ id, movedTo }: DemoOrder): void {
  for (const order of movedTo) {
    for (const item of order.items) if (item.cookedFor === id) delete item.cookedFor;
  }
  movedTo.clear();
}
