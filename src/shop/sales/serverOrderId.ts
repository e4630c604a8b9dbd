import { getDb, initDb, query } from "../../base/db/database";
import { readId } from "../../base/reading";
import { dayFromToday } from "../../base/time/days";
import { getBranchId } from "../../session/binding";

/** Which order of the merchant's backend a sale is. */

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

/** The backend's orders that have been listed in this run, by what the list calls them. */
const listed = new Map<string, number>();

export function registerServerTxnKey(key: string, serverId: number): void {
  const name = key.trim();
  if (name && Number.isSafeInteger(serverId) && serverId > 0) listed.set(name, serverId);
}

/** The backend's id for an order number, or for a key such as "srv-57", which says it itself. */
export function serverIdForTxnKey(key: string): number | null {
  const name = key.trim();
  const [, id] = /^srv-(\d+)$/.exec(name) ?? [];
  return id ? readId(id) || null : (listed.get(name) ?? null);
}
