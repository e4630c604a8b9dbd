/*
 * Answers a POST request by making up an online order for one branch, and draws a table of such
 * orders. The route looks up the branch, lets `addOnlineOrder` derive the guest, the dishes and
 * the order type from the new order's id, and returns just the id and the order number. Both
 * halves share the merchant's `orders` list: an order is first pushed there and then announced to
 * listeners.
 */
import { readRecord } from "../src/base/reading";
import type { Branch } from "./branches";
import { formatMoney, formatTime } from "./format";
import { type Html, html } from "./html";
import { hasNoStock, priceOf } from "./menu/catalogue";
import type { Merchant } from "./merchant";
import { type DemoOrder, newOrder, nextOrderId } from "./orders";
import { ok, type Route, refuse } from "./route";

const GUESTS = ["Putri Maharani", "Arif Nugroho", "Grace Halim", "Tom Barrett"];
const ORDER_TYPES = ["TAKEAWAY", "DINE_IN", "DELIVERY"];

/**
 * Creates an online order, as if a guest had placed it on the merchant's site, and notifies the
 * tills.
 */
export const guestOrderRoute: Route = {
  method: "POST",
  path: "demo/guest-order",
  handle({ body }, merchant) {
    const branch = merchant.branches.find(({ id }) => id === readRecord(body).branchId);
    if (!branch) return refuse(404, "BRANCH_NOT_FOUND", "No branch has this id.");
    const { id, orderNumber } = addOnlineOrder(branch, merchant);
    return ok({ id, orderNumber }, 201);
  },
};

function addOnlineOrder(branch: Branch, { orders, catalogue, floor, events }: Merchant): DemoOrder {
  const id = nextOrderId(orders);
  const offered = catalogue.items.filter(
    (item) => item.branchId === branch.id && item.isActive && !hasNoStock(item),
  );
  // Derives two dishes from the id. With id 1206 and five dishes on offer, the indexes are 2 and
  // 4. With three on offer both are 0, so the same dish fills two lines. With none, the index is
  // NaN and both entries are undefined, which the filter below removes.
  const chosen = [offered[(id * 7) % offered.length], offered[(id * 11 + 3) % offered.length]];
  // Ids take the types in turn: 1206 is a takeaway, 1207 is eaten in.
  const orderType = ORDER_TYPES[id % ORDER_TYPES.length] ?? "";
  const table = floor.tables.find(({ branchId }) => branchId === branch.id);
  const order = newOrder({
    id,
    branchId: branch.id,
    source: "ONLINE",
    orderNumber: `TO-${id}`,
    orderType,
    tableNumber: orderType === "DINE_IN" ? (table?.tableNumber ?? "") : "",
    customerName: GUESTS[id % GUESTS.length],
    items: chosen
      .filter((item) => item !== undefined)
      .map((item, index) => ({
        menuId: item.id,
        name: item.name,
        quantity: index + 1,
        unitPrice: priceOf(item),
        notes: "",
      })),
  });
  // Must come before the event, so that a listener finds the order in the list.
  orders.push(order);
  const payload = { code: order.orderNumber, branchId: branch.id };
  events.publish({ type: "online-order-incoming", payload });
  return order;
}

/** Draws the online orders. The last one that was added comes first. */
export function drawGuestOrders({ orders, branches }: Merchant): Html {
  // `filter` makes a new array, so `reverse` leaves the merchant's own list in its order.
  const rows = orders
    .filter(({ source }) => source === "ONLINE")
    .reverse()
    .map((order) => {
      const { orderNumber, customerName, items, status, total, createdAt } = order;
      const branch = branches.find(({ id }) => id === order.branchId);
      if (!branch) return html``;
      const dishes = items.map(({ quantity, name }) => `${quantity} × ${name}`).join(", ");
      return html`<tr><td>${orderNumber}<small>${formatTime(createdAt, branch)}</small><td>${customerName}<small>${dishes}</small><td>${formatMoney(total, branch)}<td><mark>${status}</mark></tr>`;
    });
  return html`<article class="wide"><table>${rows}</table></article>`;
}
