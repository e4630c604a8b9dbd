/** Merges, frees and deletes tables, without losing their unpaid orders. */

import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { markGuestsLeft } from "../bookings/keptTables";
import { saveUnsavedDishesAtTables } from "../orders/openTables";
import { listTableOrders, ordersAt, type TableOrder } from "../orders/tableOrders";
import { refreshTillSettings } from "../orders/tillSettings";
import { deleteTable } from "../tables/editTables";
import type { TableRow } from "../tables/tableRows";
import { clearTable, markTablesMerged, queueTableOp } from "../tables/tableState";
import { updateTimers } from "../tables/tableTimers";
import { listMovablePieces } from "./dishRows";
import { moveOrdersToTable } from "./moveOrders";
import { moveSavedDishes } from "./moveSavedDishes";

type Table = Pick<TableRow, "id" | "number">;

/**
 * Merges two tables, and moves the orders of `source` to `target`. Their dishes are added to the
 * saved bill at `target`, if there is one. But orders that are stored as sales, or have a voucher,
 * delivery fee or member, stay separate. If it rejects, the tables aren't merged.
 */
export async function mergeTables(source: Table & { total: number }, target: Table): Promise<void> {
  await Promise.all([initDb(), refreshTillSettings()]);
  await saveUnsavedDishesAtTables([source.number, target.number]);
  const orders = await listTableOrders();
  const joined = ordersAt(orders, target.number).findLast(canJoinBill);
  const added = joined ? ordersAt(orders, source.number).filter(canJoinBill) : [];
  const takings = await Promise.all(
    added.map(async (order) => ({ order, portions: await listMovablePieces(order) })),
  );
  const taken = takings.filter(({ portions }) => portions.length > 0);
  let tell = () => {};
  const write = async (tx: Statements) => {
    const left = ordersAt(await listTableOrders(tx), source.number);
    await markTablesMerged([target, source], tx);
    tell = await moveOrdersToTable(left, target.number, tx);
  };
  if (taken.length > 0) await moveSavedDishes(taken, joined, target.number, write);
  else await withTransaction(write);
  queueTableOp("merge-table", { from: source.number, to: target.number, total: source.total });
  tell();
  await updateTimers();
}

/**
 * Whether the order can be combined with another one on one bill. Payments, a voucher, a delivery
 * fee or a member belong only to the guests of that order.
 */
const canJoinBill = ({ isSale, bill }: TableOrder) =>
  !isSale && bill !== null && !bill.voucher && !bill.ongkir && !bill.memberId;

/**
 * Frees a table whose guests have left. Returns false, and changes nothing, if it has an unpaid
 * order. If the orders can't be read, the table is freed. `onTold` is called when the request to
 * the backend has ended.
 */
export async function freeEmptyTable({ number }: Table, onTold: () => void): Promise<boolean> {
  const orders = await listTableOrders().catch(() => []);
  if (ordersAt(orders, number).length > 0) return false;
  await markGuestsLeft([{ number }]).catch(logAndReturn("store that guests have left"));
  await clearTable(number, onTold);
  return true;
}

/** Deletes a table. Returns false, and changes nothing, if it has an unpaid order. */
export async function deleteEmptyTable(table: Table): Promise<boolean> {
  if (ordersAt(await listTableOrders(), table.number).length > 0) return false;
  await deleteTable(table);
  return true;
}
