/**
 * Guests who change tables take dishes of their order along to another one. The kitchen keeps these on the ticket on
 * which it got them, so that nobody cooks them again.
 */

import { type JsonRecord, readList, readRecord, readText, readWhole } from "../src/base/reading";
import { roundHalfUp } from "../src/base/rounding";
import { giveBackToStock } from "./menu/catalogue";
import type { Merchant } from "./merchant";
import { type DemoOrder, type DemoOrderItem, lineDiscountOf, newOrder } from "./orders";
import { dishesLeft } from "./refunds";

export function moveDishes(body: JsonRecord, merchant: Merchant): void {
  const { orders, expected } = merchant;
  const findOrder = (orderId: unknown, number: unknown) =>
    orders.find(({ id }) => id === orderId) ??
    [...orders, ...expected].find(({ orderNumber }) => orderNumber === number);
  const from = findOrder(body.fromOrderId, body.fromSalesNum);
  // What tills hadn't told yet, they tell in its new place.
  if (!from) return;
  const to = findOrder(body.toOrderId, body.toSalesNum) ?? expect(from, body, merchant);
  to.tableNumber = readText(body.toTableNo);
  if (to === from) return;

  for (const line of readList(body.moveLines)) {
    const { id, name, qty, left, joined } = readRecord(line);
    const isMeant = (item: DemoOrderItem) =>
      item.menuId ? String(item.menuId) === id : item.name === name;
    const countIn = (order: DemoOrder) =>
      dishesLeft(order, merchant)
        .filter(isMeant)
        .reduce((sum, { quantity }) => sum + quantity, 0);
    // After an outage a till may tell of a sale first, and it names these dishes too: those that nobody has taken back.
    const isNamed = !body.toOrderId && countIn(to) > readWhole(joined) - readWhole(qty);
    // An answer may have been lost: a till then tells again, and by then without what has moved.
    const gone = Math.max(0, Math.min(readWhole(qty), countIn(from) - readWhole(left)));
    for (const item of takeItems(from, isMeant, gone)) {
      // An expected order has no ticket yet.
      const { cookedFor = from.id || undefined } = item;
      const moved = { ...item, cookedFor };
      if (!isNamed || !recognise(moved, to, merchant)) to.items.push(moved);
      const first = orders.find((order) => order.id === cookedFor);
      if (first !== to) first?.movedTo.add(to);
    }
  }
}

function expect({ branchId }: DemoOrder, { toSalesNum }: JsonRecord, { expected }: Merchant) {
  const order = newOrder({ id: 0, branchId, source: "POS", orderNumber: readText(toSalesNum) });
  expected.push(order);
  return order;
}

/** A till's new order. It also names the dishes that have come to it from others. */
export function meetExpected(order: DemoOrder, merchant: Merchant): DemoOrder {
  const { expected } = merchant;
  const isMeant = ({ branchId, orderNumber }: DemoOrder) =>
    branchId === order.branchId && orderNumber === order.orderNumber;
  const index = expected.findIndex(isMeant);
  const [known] = index < 0 ? [] : expected.splice(index, 1);
  if (!known) return order;
  for (const item of known.items) recognise(item, order, merchant);
  return Object.assign(known, order);
}

/** Finds a dish from another order among those that a sale has named. False when it isn't there. */
function recognise(moved: DemoOrderItem, order: DemoOrder, { catalogue }: Merchant): boolean {
  const { menuId, name, quantity, cookedFor } = moved;
  const isSame = (item: DemoOrderItem) =>
    !item.cookedFor && item.menuId === menuId && item.name === name;
  const items = takeItems(order, isSame, quantity).map((item) => ({ ...item, cookedFor }));
  order.items.push(...items);
  giveBackToStock(catalogue, { ...order, items });
  return items.length > 0;
}

/** Takes so many pieces out of an order. Of a line that is divided, each part keeps its share of the discount. */
function takeItems(
  order: DemoOrder,
  isMeant: (item: DemoOrderItem) => boolean,
  wanted: number,
): DemoOrderItem[] {
  let left = wanted;
  const taken: DemoOrderItem[] = [];
  order.items = order.items.flatMap((item) => {
    const quantity = isMeant(item) ? Math.min(left, item.quantity) : 0;
    if (quantity === 0) return [item];
    left -= quantity;
    const discount = roundHalfUp((lineDiscountOf(item) * quantity) / item.quantity);
    taken.push(withDiscount({ ...item, quantity }, discount));
    const rest = { ...item, quantity: item.quantity - quantity };
    return rest.quantity > 0 ? [withDiscount(rest, lineDiscountOf(item) - discount)] : [];
  });
  return taken;
}

const withDiscount = (item: DemoOrderItem, discount: number): DemoOrderItem => ({
  ...item,
  notes: item.notes.replace(/\bdisc-\d+$/, `disc-${discount}`),
});

export const hasOwnTicket = ({ id, items }: DemoOrder) =>
  items.some(({ cookedFor = id }) => cookedFor === id);

/** From now on they are on the tickets of the orders that have them. */
export function giveBackDishes({ id, movedTo }: DemoOrder): void {
  for (const order of movedTo) {
    for (const item of order.items) if (item.cookedFor === id) delete item.cookedFor;
  }
  movedTo.clear();
}
