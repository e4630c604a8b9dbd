import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { initDb, withTransaction } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { saveUnsavedDishesAtTables } from "../orders/openTables";
import { listTableOrders, ordersAt } from "../orders/tableOrders";
import { freeTablesInTransaction } from "../orders/tableUse";
import { findTable, listTables } from "../tables/tableRows";
import { markTableOccupied, postTableState } from "../tables/tableState";
import { moveTimer, updateTimers } from "../tables/tableTimers";
import { moveOrdersToTable } from "./moveOrders";

/**
 * Moves all orders of a table to a free one. Returns the amount that is due for them; null if the
 * table has no orders any more. If it rejects, no order was moved.
 */
export async function moveTable(from: string, to: string): Promise<number | null> {
  await initDb();
  await saveUnsavedDishesAtTables([from]);
  const moved = await withTransaction(async (tx) => {
    const orders = ordersAt(await listTableOrders(tx), from);
    if (orders.length === 0) return null;
    const total = orders.reduce((sum, order) => sum + order.total, 0);
    await createTransactionOutbox(tx).addEntry("other", {
      op: "move-table",
      from,
      to,
      total,
      at: new Date().toISOString(),
    });
    await moveOrdersToTable(orders, to, tx);
    const freed = await freeTablesInTransaction([from], tx);
    const table = findTable(await listTables(tx), to);
    if (table) await markTableOccupied(table, tx);
    return { total, freed };
  });
  if (!moved) return null;
  const { total, freed } = moved;
  await moveTimer(from, to).catch(logAndReturn("move a table's timer"));
  await updateTimers();
  for (const table of freed) void postTableState(table, "kosong");
  void postTableState(to, "terisi");
  return total;
}
