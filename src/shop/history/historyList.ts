/** Combines this device's sales with the backend's orders for the history, and filters them. */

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
 * If a void or refunded order certainly belongs to a paid sale, that sale is shown as void. Another
 * till may have refunded it, and it must not be refunded again. The two belong together if they
 * have the same `serverId`, or, for a sale without one, the same number that a till has issued. The
 * backend's own numbers may begin anew each day. The number doesn't count if an order that isn't
 * void has it too. A sale whose payment the backend doesn't have stays a paid one: nobody has
 * refunded that payment.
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
  const isVoided = ({ status, isRefunded }: HistoryTxn) => status === "Void" || isRefunded === true;
  const voided = server.filter(isVoided);
  const voidedIds = new Set(voided.map(({ serverId }) => serverId));
  const voidedNumbers = new Set(voided.map(({ no }) => no.trim()).filter(isIssuedByTill));
  for (const order of server) if (!isVoided(order)) voidedNumbers.delete(order.no.trim());
  const isVoidInBackend = ({ status, serverId, no }: HistoryTxn) =>
    status === "Selesai" &&
    (serverId ? voidedIds.has(serverId) : voidedNumbers.has(no.trim())) &&
    !isSaleUnsent(no);
  const updatedSales = local.some(isVoidInBackend)
    ? local.map((sale) => (isVoidInBackend(sale) ? { ...sale, status: "Void" as const } : sale))
    : local;
  return unstoredOrders.length > 0 ? [...updatedSales, ...unstoredOrders] : updatedSales;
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
