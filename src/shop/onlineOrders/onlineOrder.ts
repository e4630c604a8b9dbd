/** What guests have ordered online. It comes from two lists of the backend, and is never stored. */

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
import { isTillNumber } from "../sales/ids";

export const ORDER_STATUSES = ["Baru", "Diproses", "Selesai", "Batal"] as const;
export type OnlineOrderStatus = (typeof ORDER_STATUSES)[number];

/** An order never goes back: of two words about it, the one that is further on holds. */
export function laterStatus(a: OnlineOrderStatus, b: OnlineOrderStatus): OnlineOrderStatus {
  return ORDER_STATUSES.indexOf(a) > ORDER_STATUSES.indexOf(b) ? a : b;
}

export const isOpenOrder = ({ status }: OnlineOrderRow) =>
  status === "Baru" || status === "Diproses";

export type OnlineOrderItem = { name: string; qty: number; price: number; note?: string };

export type OnlineOrderRow = {
  /** Unique among both lists. */
  id: string;
  /** The number that people know. */
  code: string;
  customer: string;
  phone: string;
  /** Delivered, fetched, or eaten here. */
  type: "Diantar" | "Ambil Sendiri" | "Makan di Tempat";
  /** Hour and minute on the merchant's clocks. */
  time: string;
  /** As the backend writes it; the empty text where it doesn't say. */
  orderedAt: string;
  items: readonly OnlineOrderItem[];
  total: number;
  /** What the guest pays for the delivery. */
  ongkir: number;
  status: OnlineOrderStatus;
  /** The backend's id of the order, and what it calls its status. A pulled sale has neither. */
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

/** null for an order that is no longer the branch's business, and for one that a till has numbered. */
export function mapKrActiveToRow(order: ServerActiveOrder): OnlineOrderRow | null {
  const { id, orderNumber, status: serverStatus, customerName, items, total, createdAt } = order;
  const status = Object.hasOwn(SERVER_STATUSES, serverStatus) && SERVER_STATUSES[serverStatus];
  if (!status || isTillNumber(orderNumber)) return null;
  return {
    id: `srv-${id}`,
    code: orderNumber,
    customer: customerName,
    phone: "",
    type: typeOf(order.orderType),
    time: clockTimeOf(createdAt),
    orderedAt: createdAt,
    items,
    total,
    ongkir: 0,
    status,
    serverId: id,
    serverStatus,
  };
}

function typeOf(orderType: string): OnlineOrderRow["type"] {
  if (/DELIVER|ANTAR|KURIR|OJOL|OJEK|GOFOOD|GRAB|SHOPEE/i.test(orderType)) return "Diantar";
  return /MEJA|DINE/i.test(orderType) ? "Makan di Tempat" : "Ambil Sendiri";
}

/** null for what a till has sold: the branch's sales stand in the same list. */
export function mapSaleToRow(sale: JsonRecord): OnlineOrderRow | null {
  const code = readText(sale.salesNum).trim();
  if (code === "" || isSoldAtTill(sale)) return null;
  const orderedAt = readText(sale.salesDate);
  const items = readList(sale.items).map(readRecord).map(readItem);
  const subtotal = readNumber(sale.subtotal);
  return {
    // The merchant's numbers may begin anew each day.
    id: `${code} ${orderedAt}`.trim(),
    code,
    phone: "",
    items,
    status: "Baru",
    // Nobody's name is a name as well: only where there is none, the table tells whose order it is.
    customer: readName(firstNonNull(sale, "customerName", "tableNo") ?? "-"),
    type: /DELIVER|DIANTAR/i.test(readText(sale.salesMode)) ? "Diantar" : "Ambil Sendiri",
    time: clockTimeOf(orderedAt),
    orderedAt,
    total: subtotal > 0 && Number.isFinite(subtotal) ? roundHalfUp(subtotal) : grossOf(items),
    ongkir: readCount(firstNonNull(sale, "ongkirNet", "ongkir")),
  };
}

/**
 * All that isn't clearly one is listed: rather an order too many than one that nobody sees. A sale is paid unless it
 * says otherwise.
 */
function isSoldAtTill({ terminalId, status }: JsonRecord): boolean {
  return readText(terminalId).trim() !== "" && /^\s*(paid|void)?\s*$/i.test(readText(status));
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

const clockTimeOf = (written: string) => fmtStoredTimeInTz(written) || "--:--";

export function grossOf(items: readonly OnlineOrderItem[]): number {
  return items.reduce((sum, { qty, price }) => sum + qty * price, 0);
}
