import { deleteTable } from "../tables/editTables";
import type { TableRow } from "../tables/tableRows";
import { clearTable, queueTableOp, setTableState } from "../tables/tableState";
import { ordersAt } from "./freeTable";
import { moveOrders } from "./moveOrders";
import { listTableOrders } from "./tableOrders";

/** What is done to whole tables, and has to mind what is ordered there. */

type Table = Pick<TableRow, "id" | "number">;

/** All that the source has ordered goes to the target. Rejects when nothing was moved. */
export async function mergeTables(source: Table & { total: number }, target: Table): Promise<void> {
  await moveOrders(source.number, target.number);
  queueTableOp("merge-table", { from: source.number, to: target.number, total: source.total });
  for (const table of [target, source]) await setTableState(table, "gabung").catch(() => {});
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
