/** Finds the backend's order that belongs to a sale of this device, and the reverse. */

import { getDb, initDb, query } from "../../base/db/database";
import { readId, readText } from "../../base/reading";
import { dayFromToday } from "../../base/time/days";
import { parseStoredTime } from "../../base/time/zone";
import { getBranchId } from "../../session/binding";

/**
 * The id of the sale's order in the backend; null if this device doesn't have that id. Within a
 * transaction, pass its handle.
 */
export async function getServerOrderIdForSale(
  salesNum: string,
  on = getDb(),
): Promise<number | null> {
  const number = salesNum.trim();
  if (!number) return null;
  try {
    await initDb();
    const sale = await on.queryFirst<{ onlineOrderId: string | null }>(
      "SELECT onlineOrderId FROM tr_saleshead WHERE salesNum = ?",
      [number],
    );
    return readId(sale?.onlineOrderId) || null;
  } catch {
    return null;
  }
}

/**
 * Returns those of the given order ids that belong to sales of this device. Only sales that were
 * made in the present branch in the last week count.
 */
export async function findOrderIdsSoldHere(
  serverIds: readonly number[],
): Promise<ReadonlySet<number>> {
  await initDb();
  const rows = await query<{ onlineOrderId: string }>(
    `SELECT onlineOrderId FROM tr_saleshead
     WHERE onlineOrderId IN (SELECT value FROM json_each(?)) AND branchId = ? AND createdAt >= ?`,
    // Another merchant's backend may have used the same ids.
    [JSON.stringify(serverIds.map(String)), getBranchId(), dayFromToday(-7)],
  );
  return new Set(rows.map(({ onlineOrderId }) => Number(onlineOrderId)));
}

/** An order's id in the backend. `soldAt`: when it was sold, in ms. */
type ListedOrder = { serverId: number; soldAt?: number };

/**
 * The orders that the backend has listed since the app started, by their key in the list. The
 * latest is last.
 */
const listedOrders = new Map<string, readonly ListedOrder[]>();

/** Remembers the id of an order that the backend has listed under `key`. */
export function registerServerTxnKey(key: string, serverId: number, soldAt?: number): void {
  const name = key.trim();
  if (!name || !Number.isSafeInteger(serverId) || serverId <= 0) return;
  const otherOrders = (listedOrders.get(name) ?? []).filter((each) => each.serverId !== serverId);
  listedOrders.set(name, [...otherOrders, { serverId, soldAt }]);
}

/**
 * Finds the order that was sold closest to `soldAt`. Several orders may have the same number,
 * because the backend may start its numbers anew each day.
 */
export function closestInTime<Order extends { soldAt?: number }>(
  orders: readonly Order[],
  soldAt: number,
): Order | undefined {
  const distanceOf = (order: Order) => Math.abs((order.soldAt ?? 0) - soldAt);
  return [...orders].sort((a, b) => distanceOf(a) - distanceOf(b))[0];
}

/**
 * Finds the id of the backend's order for a stored sale, by the sales number. Only orders that were
 * listed since the app started are found.
 */
export async function findListedOrderId(salesNum: string, on = getDb()): Promise<number | null> {
  const orders = listedOrders.get(salesNum.trim()) ?? [];
  if (orders.length < 2) return serverIdForTxnKey(salesNum);
  const sale = await on.queryFirst<{ salesDate: string | null }>(
    "SELECT salesDate FROM tr_saleshead WHERE salesNum = ?",
    [salesNum.trim()],
  );
  const soldAt = parseStoredTime(readText(sale?.salesDate));
  return soldAt ? (closestInTime(orders, soldAt)?.serverId ?? null) : serverIdForTxnKey(salesNum);
}

/**
 * The backend's id for an order number, or for a key such as "srv-57", which contains the id. If
 * several orders have the number, the one that was listed last counts. Returns null for any other
 * key that the backend hasn't listed since the app started.
 */
export function serverIdForTxnKey(key: string): number | null {
  const name = key.trim();
  const [, id] = /^srv-(\d+)$/.exec(name) ?? [];
  return id ? readId(id) || null : (listedOrders.get(name)?.at(-1)?.serverId ?? null);
}
