import { pullServerHistory, type ServerHistoryEntry } from "../../backend/api/merchantReads";
import { initDb, query } from "../../base/db/database";
import { readId } from "../../base/reading";
import { fmtSalesDateInTz } from "../../base/time/format";
import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { nameOfBackendMethod } from "../sales/backendMethod";
import { readRefund } from "../sales/backendStatus";
import { isIssuedByTill } from "../sales/ids";
import { registerServerTxnKey } from "../sales/serverOrderId";
import { haveSameKind } from "../voids/writePaymentMethod";
import { type HistoryStatus, type HistoryTxn, modeLabel } from "./historyTxn";

/**
 * Loads the latest orders from the backend, in the sequence in which the backend lists them.
 * Returns an empty list if the backend gives no usable answer.
 */
export async function pullServerHistoryTxns(limit = 100): Promise<HistoryTxn[]> {
  const answer = await pullServerHistory(limit);
  return answer.ok ? markSharedNumbers(answer.data.map(mapServerHistoryEntry)) : [];
}

/**
 * Sets `orderId` for orders that have the same sales number as another one, in the list or on this
 * device. The backend's numbers may begin anew each day.
 */
async function markSharedNumbers(orders: HistoryTxn[]): Promise<HistoryTxn[]> {
  const seenNumbers = new Set<string>();
  const sharedNumbers = new Set<string>();
  for (const { no } of orders) (seenNumbers.has(no) ? sharedNumbers : seenNumbers).add(no);
  const storedIds = await loadOrderIds(orders);
  const isOtherStored = ({ no, serverId }: HistoryTxn) =>
    storedIds.has(no) && storedIds.get(no) !== serverId;
  return orders.map((order) =>
    sharedNumbers.has(order.no) || isOtherStored(order)
      ? { ...order, ...withoutEmptyFields({ orderId: order.serverId }) }
      : order,
  );
}

/**
 * Loads the backend's order ids of the stored sales with these numbers. Leaves out numbers that a
 * till has issued, which are never used again.
 */
async function loadOrderIds(orders: readonly HistoryTxn[]): Promise<ReadonlyMap<string, number>> {
  const numbers = orders.map(({ no }) => no).filter((no) => !isIssuedByTill(no));
  await initDb();
  const rows = await query<{ salesNum: string; onlineOrderId: string }>(
    `SELECT salesNum, onlineOrderId FROM tr_saleshead
     WHERE salesNum IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(numbers)],
  ).catch(() => []);
  return new Map(
    rows.flatMap(({ salesNum, onlineOrderId }) => {
      const id = readId(onlineOrderId);
      return id ? [[salesNum, id]] : [];
    }),
  );
}

/**
 * Turns an order of the backend into a sale of the history. Also remembers the order's id until the
 * app ends. It is needed to void the sale or to send its receipt by e-mail.
 */
export function mapServerHistoryEntry(entry: ServerHistoryEntry): HistoryTxn {
  const { orderNumber: no, tableNumber: table, items, subtotal, discount, tax, total } = entry;
  const serverId = readId(entry.id);
  const soldAt = Date.parse(entry.paidAt || entry.createdAt);
  const id = `srv-${serverId ?? no}`;
  if (serverId !== null) {
    registerServerTxnKey(no, serverId, soldAt || undefined);
    registerServerTxnKey(id, serverId);
  }
  return {
    id,
    no,
    items,
    subtotal,
    discount,
    tax,
    total,
    isForeign: true,
    ...fmtSalesDateInTz(soldAt),
    ...(soldAt && { soldAt }),
    cashier: entry.customerName || "Server",
    ...(table && { table }),
    mode: modeLabel(entry.orderType),
    payment: nameOfBackendMethod(entry.paymentMethod),
    status: statusOf(`${entry.status} ${entry.paymentStatus}`),
    refund: readRefund([entry.status, entry.paymentStatus], total),
    ...(serverId && { serverId }),
    ...(!haveSameKind([entry.paymentMethod]) && { isMixed: true }),
  };
}

function statusOf(states: string): HistoryStatus {
  if (/VOID/i.test(states)) return "Void";
  return /CANCEL|BATAL|REFUND/i.test(states) ? "Batal" : "Selesai";
}
