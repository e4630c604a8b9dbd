/** What is done to whole tables, and has to mind what is ordered there. */

import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { noteLeft } from "../bookings/keptTables";
import { saveDishesAt } from "../orders/openTables";
import { listTableOrders, ordersAt, type TableOrder } from "../orders/tableOrders";
import { refreshTillSettings } from "../orders/tillSettings";
import { deleteTable } from "../tables/editTables";
import type { TableRow } from "../tables/tableRows";
import { clearTable, queueTableOp, writeMerged } from "../tables/tableState";
import { matchTimers } from "../tables/tableTimers";
import { readPortions } from "./dishRows";
import { writeNewTable } from "./moveOrders";
import { moveSaved } from "./moveSaved";

type Table = Pick<TableRow, "id" | "number">;

/**
 * All that the source has ordered goes to the target, onto one bill with what was ordered there. Rejects when
 * nothing was moved.
 */
export async function mergeTables(source: Table & { total: number }, target: Table): Promise<void> {
  await Promise.all([initDb(), refreshTillSettings()]);
  await saveDishesAt([source.number, target.number]);
  const orders = await listTableOrders();
  const joined = ordersAt(orders, target.number).findLast(isPlain);
  const added = joined ? ordersAt(orders, source.number).filter(isPlain) : [];
  const takings = await Promise.all(
    added.map(async (order) => ({ order, portions: await readPortions(order) })),
  );
  const taken = takings.filter(({ portions }) => portions.length > 0);
  let tell = () => {};
  const write = async (tx: Statements) => {
    const left = ordersAt(await listTableOrders(tx), source.number);
    await writeMerged([target, source], tx);
    tell = await writeNewTable(left, target.number, tx);
  };
  if (taken.length > 0) await moveSaved(taken, joined, target.number, write);
  else await withTransaction(write);
  queueTableOp("merge-table", { from: source.number, to: target.number, total: source.total });
  tell();
  await matchTimers();
}

/** What was paid of an order, and what its guests have off its price, stays theirs alone. */
const isPlain = ({ isSale, bill }: TableOrder) =>
  !isSale && bill !== null && !bill.voucher && !bill.ongkir && !bill.memberId;

/**
 * The guests have gone. Gives false, and changes nothing, while something is still ordered there; orders
 * that can't be counted don't keep the table. `onTold`: the backend has been asked.
 */
export async function voidTable({ number }: Table, onTold: () => void): Promise<boolean> {
  const orders = await listTableOrders().catch(() => []);
  if (ordersAt(orders, number).length > 0) return false;
  await noteLeft([{ number }]).catch(noteFailure("note that guests have left"));
  await clearTable(number, onTold);
  return true;
}

/** Gives false, and changes nothing, while something is ordered there. */
export async function removeTable(table: Table): Promise<boolean> {
  if (ordersAt(await listTableOrders(), table.number).length > 0) return false;
  await deleteTable(table);
  return true;
}
