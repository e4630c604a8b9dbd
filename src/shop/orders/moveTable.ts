import { initDb, withTransaction } from "../../base/db/database";
import { findTable, listTables } from "../tables/tableRows";
import { postTableState, queueTableOp, writeTableState } from "../tables/tableState";
import { matchTimers, moveTimer } from "../tables/tableTimers";
import { ordersAt } from "./freeTable";
import { tellNewTable, writeNewTable } from "./moveOrders";
import { listTableOrders } from "./tableOrders";

/**
 * All guests of a table change to a free one, with all that they have ordered. Gives what that comes to; null
 * when nobody has ordered there any more. Rejects when nothing was written.
 */
export async function moveTable(from: string, to: string): Promise<number | null> {
  await initDb();
  const orders = await withTransaction(async (tx) => {
    const own = ordersAt(await listTableOrders(tx), from);
    if (own.length === 0) return own;
    await writeNewTable(own, to, tx);
    const tables = await listTables(tx);
    for (const [number, state] of [
      [from, "kosong"],
      [to, "terisi"],
    ] as const) {
      const table = findTable(tables, number);
      if (table) await writeTableState(table.id, state, tx);
    }
    return own;
  });
  if (orders.length === 0) return null;
  await moveTimer(from, to)
    .then(matchTimers)
    .catch(() => {});
  const total = orders.reduce((sum, order) => sum + order.total, 0);
  queueTableOp("move-table", { from, to, total });
  await tellNewTable(orders, to);
  void postTableState(from, "kosong");
  void postTableState(to, "terisi");
  return total;
}
