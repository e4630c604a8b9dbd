/** Which order of the merchant's backend a sale is. */

import { getDb, initDb, query } from "../../base/db/database";
import { readId, readText } from "../../base/reading";
import { dayFromToday } from "../../base/time/days";
import { instantOf } from "../../base/time/zone";
import { getBranchId } from "../../session/binding";

/** null until the backend has taken the sale over. Within a transaction, pass its handle. */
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

/** Which of the backend's orders are sales of this device. */
export async function findSoldOrders(serverIds: readonly number[]): Promise<ReadonlySet<number>> {
  await initDb();
  const rows = await query<{ onlineOrderId: string }>(
    `SELECT onlineOrderId FROM tr_saleshead
     WHERE onlineOrderId IN (SELECT value FROM json_each(?)) AND branchId = ? AND createdAt >= ?`,
    // Another merchant's backend has given the same ids.
    [JSON.stringify(serverIds.map(String)), getBranchId(), dayFromToday(-7)],
  );
  return new Set(rows.map(({ onlineOrderId }) => Number(onlineOrderId)));
}

/** An order's id, and when it was sold, in ms. */
type Listed = { serverId: number; soldAt?: number };

/** The backend's orders that have been listed in this run, the latest last, by what the list calls them. */
const listed = new Map<string, readonly Listed[]>();

export function registerServerTxnKey(key: string, serverId: number, soldAt?: number): void {
  const name = key.trim();
  if (!name || !Number.isSafeInteger(serverId) || serverId <= 0) return;
  const others = (listed.get(name) ?? []).filter((each) => each.serverId !== serverId);
  listed.set(name, [...others, { serverId, soldAt }]);
}

/** Of orders with one number, that of a sale: the backend's numbers may begin anew each day. */
export function closestInTime<Order extends { soldAt?: number }>(
  orders: readonly Order[],
  soldAt: number,
): Order | undefined {
  const distanceOf = (order: Order) => Math.abs((order.soldAt ?? 0) - soldAt);
  return [...orders].sort((a, b) => distanceOf(a) - distanceOf(b))[0];
}

/** The listed order of a stored sale, of which only its number is known. */
export async function findListedOrder(salesNum: string, on = getDb()): Promise<number | null> {
  const orders = listed.get(salesNum.trim()) ?? [];
  if (orders.length < 2) return serverIdForTxnKey(salesNum);
  const sale = await on.queryFirst<{ salesDate: string | null }>(
    "SELECT salesDate FROM tr_saleshead WHERE salesNum = ?",
    [salesNum.trim()],
  );
  const soldAt = instantOf(readText(sale?.salesDate));
  return soldAt ? (closestInTime(orders, soldAt)?.serverId ?? null) : serverIdForTxnKey(salesNum);
}

/** The backend's id for an order number, or for a key such as "srv-57", which says it itself. */
export function serverIdForTxnKey(key: string): number | null {
  const name = key.trim();
  const [, id] = /^srv-(\d+)$/.exec(name) ?? [];
  return id ? readId(id) || null : (listed.get(name)?.at(-1)?.serverId ?? null);
}
