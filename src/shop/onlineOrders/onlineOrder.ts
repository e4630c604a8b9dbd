/**
 * Reads the online orders in the backend's two lists: active orders and sales. They are fetched
 * each time, not read from this device's database.
 */

import type { ServerActiveOrder } from "../../backend/api/merchantReads";
import {
  firstNonNull,
  type JsonRecord,
  readCount,
  readList,
  readName,
  readNumber,
  readRecord,
  readText,
  readWhole,
} from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { fmtStoredTimeInTz } from "../../base/time/format";
import { readRefund } from "../sales/backendStatus";
import { isIssuedByTill } from "../sales/ids";

export const ORDER_STATUSES = ["Baru", "Diproses", "Selesai", "Batal"] as const;
export type OnlineOrderStatus = (typeof ORDER_STATUSES)[number];

/** Returns the later of two statuses, in the order of `ORDER_STATUSES`. */
export function laterStatus(a: OnlineOrderStatus, b: OnlineOrderStatus): OnlineOrderStatus {
  return ORDER_STATUSES.indexOf(a) > ORDER_STATUSES.indexOf(b) ? a : b;
}

export const isOpenOrder = ({ status }: OnlineOrderRow) =>
  status === "Baru" || status === "Diproses";

export type OnlineOrderItem = { name: string; qty: number; price: number; note?: string };

export type OnlineOrderRow = {
  /** The order's id on this device, unique among the orders of both lists. */
  id: string;
  /** The order number that guests and staff see. */
  code: string;
  customer: string;
  phone: string;
  /** Delivered, picked up, or eaten in the restaurant. */
  type: "Diantar" | "Ambil Sendiri" | "Makan di Tempat";
  /** The time of the order, as hours and minutes in the branch's time zone; "--:--" if unknown. */
  time: string;
  /** The time of the order as the backend writes it; empty if unknown. */
  orderedAt: string;
  items: readonly OnlineOrderItem[];
  /** With a `serverId`, the total of the whole order; otherwise only that of its dishes. */
  total: number;
  /** The delivery fee; 0 if `total` already includes it. */
  ongkir: number;
  status: OnlineOrderStatus;
  /**
   * The backend's id of the order. `serverStatus`: its status as the backend calls it. Orders from
   * the list of sales have neither.
   */
  serverId?: number;
  serverStatus?: string;
  rejectReason?: string;
};

const SERVER_STATUSES: Readonly<Record<string, OnlineOrderStatus>> = {
  PENDING: "Baru",
  ACCEPTED: "Diproses",
  IN_PROGRESS: "Diproses",
  READY: "Selesai",
};

/**
 * Reads an active order. Returns null if a till has issued its number, or if its status isn't one
 * of `SERVER_STATUSES`, such as a cancelled one.
 */
export function mapKrActiveToRow(order: ServerActiveOrder): OnlineOrderRow | null {
  const { id, orderNumber, status: serverStatus, customerName, items, total, createdAt } = order;
  const status = Object.hasOwn(SERVER_STATUSES, serverStatus) && SERVER_STATUSES[serverStatus];
  if (!status || isIssuedByTill(orderNumber)) return null;
  return {
    id: `srv-${id}`,
    code: orderNumber,
    customer: customerName,
    phone: "",
    type: readOrderType(order.orderType),
    time: formatClockTime(createdAt),
    orderedAt: createdAt,
    items,
    total,
    ongkir: 0,
    status,
    serverId: id,
    serverStatus,
  };
}

function readOrderType(orderType: string): OnlineOrderRow["type"] {
  if (/DELIVER|ANTAR|KURIR|OJOL|OJEK|GOFOOD|GRAB|SHOPEE/i.test(orderType)) return "Diantar";
  return /MEJA|DINE/i.test(orderType) ? "Makan di Tempat" : "Ambil Sendiri";
}

/**
 * Reads an online order in the list of sales. Returns null if the sale has no number, or if it was
 * clearly made at a till.
 */
export function readOnlineSale(sale: JsonRecord): OnlineOrderRow | null {
  const code = readText(sale.salesNum).trim();
  if (code === "" || isSoldAtTill(sale)) return null;
  const orderedAt = readText(sale.salesDate);
  const items = readList(sale.items).map(readRecord).map(readItem);
  const subtotal = readNumber(sale.subtotal);
  return {
    // The backend's order numbers may start again each day, so the time is a part of the id.
    id: `${code} ${orderedAt}`.trim(),
    code,
    phone: "",
    items,
    status: "Baru",
    // An empty customer name is shown as it is. The table is shown only if there is no name at all.
    customer: readName(firstNonNull(sale, "customerName", "tableNo") ?? "-"),
    type: /DELIVER|DIANTAR/i.test(readText(sale.salesMode)) ? "Diantar" : "Ambil Sendiri",
    time: formatClockTime(orderedAt),
    orderedAt,
    total: subtotal > 0 && Number.isFinite(subtotal) ? roundHalfUp(subtotal) : sumOfItems(items),
    ongkir: readCount(firstNonNull(sale, "ongkirNet", "ongkir")),
  };
}

/**
 * Whether a sale was made at a till. In doubt it counts as an online order, so that no order is
 * overlooked. A sale without a status counts as paid.
 */
function isSoldAtTill({ terminalId, status }: JsonRecord): boolean {
  const word = readText(status).trim();
  const isSold = /^(paid)?$/i.test(word) || readRefund([word]) !== "none";
  return readText(terminalId).trim() !== "" && isSold;
}

function readItem(item: JsonRecord): OnlineOrderItem {
  const note = readText(item.note);
  return {
    name: readText(item.name) || "-",
    qty: Math.max(1, readWhole(item.qty)),
    price: readWhole(firstNonNull(item, "unitPrice", "price")),
    ...(note && { note }),
  };
}

const formatClockTime = (written: string) => fmtStoredTimeInTz(written) || "--:--";

export function sumOfItems(items: readonly OnlineOrderItem[]): number {
  return items.reduce((sum, { qty, price }) => sum + qty * price, 0);
}
