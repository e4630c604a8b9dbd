import { initDb, withTransaction } from "../../base/db/database";
import { deleteTable } from "../tables/editTables";
import type { TableRow } from "../tables/tableRows";
import { clearTable, queueTableOp, writeMerged } from "../tables/tableState";
import { matchTimers } from "../tables/tableTimers";
import { writeNewTable } from "./moveOrders";
import { listTableOrders, ordersAt } from "./tableOrders";

/** What is done to whole tables, and has to mind what is ordered there. */

type Table = Pick<TableRow, "id" | "number">;

/** All that the source has ordered goes to the target. Rejects when nothing was moved. */
export async function mergeTables(source: Table & { total: number }, target: Table): Promise<void> {
  await initDb();
  const tell = await withTransaction(async (tx) => {
    const orders = ordersAt(await listTableOrders(tx), source.number);
    await writeMerged([target, source], tx);
    return writeNewTable(orders, target.number, tx);
  });
  queueTableOp("merge-table", { from: source.number, to: target.number, total: source.total });
  tell();
  await matchTimers().catch(() => {});
}

/**
 * The guests have gone. Gives false, and changes nothing, while something is still ordered there; orders
 * that can't be counted don't keep the table. `onTold`: the backend has been asked.
 */
export async function voidTable({ number }: Table, onTold: () => void): Promise<boolean> {
  const orders = await listTableOrders().catch(() => []);
  if (ordersAt(orders, number).length > 0) return false;
  await clearTable(number, onTold);
  return true;
}

/** Gives false, and changes nothing, while something is ordered there. */
export async function removeTable(table: Table): Promise<boolean> {
  if (ordersAt(await listTableOrders(), table.number).length > 0) return false;
  await deleteTable(table);
  return true;
}
