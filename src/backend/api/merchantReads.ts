/**
 * Fetches orders and customers from the merchant's backend. The lists keep the backend's sequence.
 */

import {
  firstNonNull,
  type JsonRecord,
  readCount,
  readId,
  readName,
  readRecord,
  readText,
  readWhole,
} from "../../base/reading";
import { ApiPath } from "./apiPath";
import { mapRows, offlineFailure, pullRows, rejectedFailure } from "./merchantRequest";
import { requestWithShortTimeout, type WireResult } from "./requestResult";

/**
 * `readItem` builds these, with `qty` at least 1. `note` is left out when there is none, so test
 * for its absence, not for an empty text.
 */
export type ServerOrderItem = { name: string; qty: number; price: number; note?: string };

/**
 * The id is a number here, while `ServerHistoryEntry` has a text, so the two can't be compared
 * directly.
 */
export type ServerActiveOrder = {
  id: number;
  orderNumber: string;
  orderType: string;
  tableNumber: string;
  /** In upper case. */
  status: string;
  total: number;
  customerName: string;
  createdAt: string;
  items: ServerOrderItem[];
};

/**
 * The list may be the whole answer or its field `orders`. `pullRows` makes one request, and its
 * failures come back as results with `ok: false`.
 */
export function pullActiveOrders(): Promise<WireResult<ServerActiveOrder[]>> {
  return pullRows(ApiPath.merchantOrdersActive, {}, "orders", (row) => {
    const id = readId(row.id);
    // Returning null makes `mapRows` drop this row only; the other orders still arrive.
    if (id === null) return null;
    // Fields are looked up under several spellings, in the order given.
    const text = (...names: string[]) => readText(firstNonNull(row, ...names));
    // The fallbacks use `||`, so an empty text is replaced too: order 42 without a number becomes
    // "SRV-42", and a missing customer name becomes "-". A name inside `customer` goes before the
    // row's own name fields.
    return {
      id,
      orderNumber: text("orderNumber", "order_number") || `SRV-${id}`,
      orderType: text("orderType", "order_type"),
      tableNumber: text("tableNumber", "table_number"),
      status: text("status", "Status").toUpperCase(),
      total: readWhole(firstNonNull(row, "totalAmount", "total_amount", "total")),
      customerName:
        readName(readRecord(row.customer).name ?? text("customerName", "customer_name")) || "-",
      createdAt: text("createdAt", "created_at", "placedAt", "placed_at"),
      items: mapRows(row.items, readItem),
    };
  });
}

export type ServerHistoryEntry = {
  /** A text, because some ids aren't numbers. */
  id: string;
  orderNumber: string;
  orderType: string;
  /** In upper case, as is `paymentStatus`. */
  status: string;
  paymentStatus: string;
  paymentMethod: string;
  tableNumber: string;
  customerName: string;
  subtotal: number;
  discount: number;
  tax: number;
  total: number;
  createdAt: string;
  paidAt: string;
  items: ServerOrderItem[];
};

/** Fetches the backend's order history: `limit` orders at most, and never more than 500. */
export function pullServerHistory(limit = 100): Promise<WireResult<ServerHistoryEntry[]>> {
  // Keeps the limit between 1 and 500: 800 is sent as 500, and 0 as 1.
  const params = { limit: Math.min(500, Math.max(1, readWhole(limit))) };
  return pullRows(ApiPath.merchantPosHistory, params, "entries", (row) => {
    const text = (...names: string[]) => readText(firstNonNull(row, ...names));
    const amount = (...names: string[]) => readWhole(firstNonNull(row, ...names));
    const id = text("id", "orderId", "order_id");
    // Unlike in `pullActiveOrders`, an id needn't be numeric here. Only a row whose id reads as an
    // empty text is left out.
    if (id === "") return null;
    // Without an order number the id itself is shown, with no "SRV-" before it.
    return {
      id,
      orderNumber: text("orderNumber", "order_number") || id,
      orderType: text("orderType", "order_type"),
      status: text("status").toUpperCase(),
      paymentStatus: text("paymentStatus", "payment_status").toUpperCase(),
      paymentMethod: text("paymentMethod", "payment_method"),
      tableNumber: text("tableNumber", "table_number"),
      customerName: readName(text("customerName", "customer_name")),
      subtotal: amount("subtotal"),
      discount: amount("discountAmount", "discount_amount", "discount"),
      tax: amount("taxAmount", "tax_amount", "tax"),
      total: amount("totalAmount", "total_amount", "total"),
      createdAt: text("createdAt", "created_at"),
      paidAt: text("paidAt", "paid_at"),
      items: mapRows(row.items, readItem),
    };
  });
}

/**
 * Never returns null, so `mapRows` keeps each item that is a record, even one without a name or
 * price.
 */
function readItem(item: JsonRecord): ServerOrderItem {
  const note = readText(firstNonNull(item, "notes", "note"));
  // A quantity of 0 becomes 1. An empty `note` is falsy, and spreading it adds no field.
  return {
    name: readText(firstNonNull(item, "menuName", "menu_name", "name")) || "-",
    qty: Math.max(1, readWhole(firstNonNull(item, "quantity", "qty"))),
    price: readWhole(firstNonNull(item, "unitPrice", "unit_price", "price")),
    ...(note && { note }),
  };
}

export type ServerCustomer = {
  id: number;
  name: string;
  email: string;
  phone: string;
  orderCount: number;
  totalSpent: number;
  pointsBalance: number;
  loyaltyMember: boolean;
};

/**
 * Makes its request directly instead of through `pullRows`, so a refusal keeps the reason
 * "rejected" and the backend's own message. `pullRows` would discard the body and report "error".
 * The list must be the answer's data itself, because no field is looked up in it.
 */
export async function searchServerCustomers(
  text: string,
  take = 20,
): Promise<WireResult<ServerCustomer[]>> {
  const q = text.trim();
  // A blank search succeeds with no customers, and no request is sent.
  if (!q) return { ok: true, data: [] };
  // A `take` of 0 falls back to 20 before the bounds apply, and 80 is cut to 50.
  const params = { q, take: Math.min(50, Math.max(1, readWhole(take) || 20)) };
  const answer = await requestWithShortTimeout(ApiPath.merchantCustomerSearch, {
    method: "GET",
    params,
  });
  // Both failures must be ruled out first, since only a taken answer has the data read below.
  if (answer.is === "silent") return offlineFailure();
  if (answer.is === "refused") return rejectedFailure(answer.status, answer.body);
  return { ok: true, data: mapRows(answer.data, readCustomer) };
}

/**
 * A null, given for a row without a usable id, makes `mapRows` leave that customer out.
 */
function readCustomer(row: JsonRecord): ServerCustomer | null {
  const id = readId(row.id);
  if (id === null) return null;
  // `loyaltyMember` is true only for the boolean `true`; a 1 or the text "true" counts as false.
  return {
    id,
    name: readName(row.name),
    email: readText(row.email),
    phone: readText(row.phone),
    orderCount: readWhole(firstNonNull(row, "orderCount", "order_count")),
    totalSpent: readWhole(firstNonNull(row, "totalSpent", "total_spent")),
    pointsBalance: readCount(firstNonNull(row, "pointsBalance", "points_balance")),
    loyaltyMember: firstNonNull(row, "loyaltyMember", "loyalty_member") === true,
  };
}
