/** Combines this device's sales with the backend's orders for the history, and filters them. */

import { isAllRefunded } from "../sales/backendStatus";
import { isIssuedByTill } from "../sales/ids";
import { closestInTime } from "../sales/serverOrderId";
import { isSaleUnsent } from "../voids/voidBackendOrder";
import {
  billNoOf,
  type HistoryStatus,
  type HistoryTxn,
  methodsOf,
  paymentLabel,
} from "./historyTxn";

type Txns = readonly HistoryTxn[];

/**
 * Adds the backend's orders to the stored sales. An order is left out if it has the `serverId` or
 * the number of a stored sale. If several orders have that number, at most one of them is left out.
 * A paid sale that another till has refunded is shown as void.
 */
export function mergeHistoryTxns(local: Txns, server: Txns): Txns {
  const stored = new Map(local.map((sale) => [sale.no.trim(), sale]));
  const storedServerIds = new Set(local.flatMap(({ serverId }) => serverId ?? []));
  const isStored = (order: HistoryTxn) => {
    const sale = stored.get(order.no.trim());
    if (!sale || !order.orderId) return sale !== undefined;
    const namesakes = server.filter(({ no }) => no === order.no);
    return !sale.serverId && closestInTime(namesakes, sale.soldAt ?? Date.now()) === order;
  };
  const unstoredOrders = server.filter(
    (order) =>
      order.no.trim() !== "" &&
      !(order.serverId && storedServerIds.has(order.serverId)) &&
      !isStored(order),
  );
  const refunded = server.filter(({ refund = "none" }) => isAllRefunded(refund));
  const isVoid = (sale: HistoryTxn) =>
    refunded.some((order) => isSameOrder(sale, order)) && isRefundedElsewhere(sale, server);
  const updatedSales = local.some(isVoid)
    ? local.map((sale) => (isVoid(sale) ? { ...sale, status: "Void" as const } : sale))
    : local;
  return unstoredOrders.length > 0 ? [...updatedSales, ...unstoredOrders] : updatedSales;
}

/**
 * Whether the order certainly belongs to the sale: they have the same `serverId` or, for a sale
 * without one, the same number that a till has issued. The backend's own numbers may begin anew
 * each day.
 */
function isSameOrder({ serverId, no }: HistoryTxn, order: HistoryTxn): boolean {
  if (serverId) return order.serverId === serverId;
  return order.no.trim() === no.trim() && isIssuedByTill(no);
}

/**
 * Whether another till has refunded all of a sale that is paid on this device. It must not be
 * refunded again. False if an order that wasn't refunded may be the sale's, or if the backend
 * doesn't have the sale's payment yet: nobody can have refunded that payment.
 */
export function isRefundedElsewhere(sale: HistoryTxn, orders: Txns): boolean {
  const ordersOfSale = orders.filter((order) => isSameOrder(sale, order));
  // If another till has refunded some dishes of its own sale, a pull only stores the lower total.
  const hasRefund = ({ total }: HistoryTxn) =>
    sale.hasRefund || (sale.isPulled && sale.total < total);
  return (
    sale.status === "Selesai" &&
    ordersOfSale.length > 0 &&
    ordersOfSale.every((order) => isAllRefunded(order.refund ?? "none", hasRefund(order))) &&
    !isSaleUnsent(sale.no)
  );
}

/**
 * Finds a sale again after the history has been read anew. An order of the backend gets another id
 * once it is stored on this device. Then the sales number decides.
 */
export const findSameSale = (txns: Txns, { id, no }: HistoryTxn) =>
  txns.find((txn) => txn.id === id) ?? txns.find((txn) => txn.no === no && !txn.orderId);

/** Only sales that match all these fields are shown. An empty text or null matches every sale. */
export type HistoryFilter = {
  search: string;
  date: string | null;
  status: HistoryStatus | null;
  payment: string | null;
};

export const NO_FILTER: HistoryFilter = { search: "", date: null, status: null, payment: null };

export const isFiltered = ({ search, date, status, payment }: HistoryFilter) =>
  search.trim() !== "" || date !== null || status !== null || payment !== null;

export function filterHistory(txns: Txns, { search, ...wanted }: HistoryFilter): Txns {
  const text = search.trim().toLowerCase();
  return txns.filter((txn) => {
    const { no, cashier, date, status } = txn;
    const methods = methodsOf(txn);
    if (wanted.date !== null && date !== wanted.date) return false;
    if (wanted.status !== null && status !== wanted.status) return false;
    if (wanted.payment !== null && !methods.includes(wanted.payment)) return false;
    const words = [no, billNoOf(txn), cashier, ...methods, paymentLabel(txn)];
    return words.some((each) => each.toLowerCase().includes(text));
  });
}

/**
 * Lists each date once, in the sequence of the sales. `listHistoryMethods` does the same for the
 * payment methods.
 */
export const listHistoryDates = (txns: Txns) => [...new Set(txns.map(({ date }) => date))];
export const listHistoryMethods = (txns: Txns) => [...new Set(txns.flatMap(methodsOf))];

export type Turnover = {
  sum: number;
  count: number;
  byMethod: { method: string; sum: number }[];
};

/** Adds up the paid sales. Void and unpaid ones don't count. */
export function turnoverOf(txns: Txns): Turnover {
  const paid = txns.filter(({ status }) => status === "Selesai");
  const sums = new Map<string, number>();
  for (const { payment, total, paidWith = [{ method: payment, amount: total }] } of paid) {
    for (const { method, amount } of paidWith) sums.set(method, (sums.get(method) ?? 0) + amount);
  }
  return {
    sum: paid.reduce((sum, { total }) => sum + total, 0),
    count: paid.length,
    byMethod: [...sums].map(([method, sum]) => ({ method, sum })),
  };
}
