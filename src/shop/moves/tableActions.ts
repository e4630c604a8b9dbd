/** Merges, frees and deletes tables, without losing their unpaid orders. */

import { initDb, type Transaction, withTransaction } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { markGuestsLeft } from "../bookings/keptTables";
import { saveUnsavedDishesAtTables } from "../orders/openTables";
import { listTableOrders, ordersAt, type TableOrder } from "../orders/tableOrders";
import { refreshTillSettings } from "../orders/tillSettings";
import { readVoucherAndFees } from "../sales/partlyPaidOrder";
import { deleteTable } from "../tables/editTables";
import type { TableRow } from "../tables/tableRows";
import { clearTable, markTablesMerged, queueTableOp } from "../tables/tableState";
import { updateTimers } from "../tables/tableTimers";
import { listMovablePieces } from "./dishRows";
import { moveOrdersToTable } from "./moveOrders";
import { moveSavedDishes } from "./moveSavedDishes";

type TableRef = Pick<TableRow, "id" | "number">;

/**
 * Merges two tables, and moves the orders of `source` to `target`. Their dishes are added to the
 * saved bill at `target`, if there is one. But orders that are stored as sales, or have a member, a
 * voucher or a typed fee, stay separate. If it rejects, the tables aren't merged.
 */
export async function mergeTables(
  source: TableRef & { total: number },
  target: TableRef,
): Promise<void> {
  await Promise.all([initDb(), refreshTillSettings()]);
  await saveUnsavedDishesAtTables([source.number, target.number]);
  const orders = await listTableOrders();
  const joined = ordersAt(orders, target.number).findLast(canJoinBill);
  const added = joined ? ordersAt(orders, source.number).filter(canJoinBill) : [];
  const portionsByOrder = await Promise.all(
    added.map(async (order) => ({ order, portions: await listMovablePieces(order) })),
  );
  const movedPortions = portionsByOrder.filter(({ portions }) => portions.length > 0);
  const writeMerge = async (tx: Transaction) => {
    const remainingOrders = ordersAt(await listTableOrders(tx), source.number);
    await markTablesMerged([target, source], tx);
    const note = { from: source.number, to: target.number, total: source.total };
    tx.afterCommit(() => queueTableOp("merge-table", note));
    await moveOrdersToTable(remainingOrders, target.number, tx);
  };
  if (movedPortions.length > 0)
    await moveSavedDishes(movedPortions, joined, target.number, writeMerge);
  else await withTransaction(writeMerge);
  await updateTimers();
}

/**
 * Whether the order can be combined with another one on one bill. Payments, a member, a voucher and
 * typed fees belong only to the guests of that order.
 */
const canJoinBill = ({ isSale, bill }: TableOrder) =>
  !isSale &&
  bill !== null &&
  !bill.memberId &&
  !Object.values(readVoucherAndFees(bill)).some(Boolean);

/**
 * Frees a table whose guests have left. Returns false, and changes nothing, if it has an unpaid
 * order. If the orders can't be read, the table is freed. `onReported` is called when the request
 * to the backend has ended.
 */
export async function freeEmptyTable(
  { number }: TableRef,
  onReported: () => void,
): Promise<boolean> {
  const orders = await listTableOrders().catch(() => []);
  if (ordersAt(orders, number).length > 0) return false;
  await markGuestsLeft([{ number }]).catch(logAndReturn("store that guests have left"));
  await clearTable(number, onReported);
  return true;
}

/** Deletes a table. Returns false, and changes nothing, if it has an unpaid order. */
export async function deleteEmptyTable(table: TableRef): Promise<boolean> {
  if (ordersAt(await listTableOrders(), table.number).length > 0) return false;
  await deleteTable(table);
  return true;
}
