import { initDb, type Statements, takeIn, withTransaction } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { readText } from "../../base/reading";
import { listTables, mergedWith, type TableRow } from "../tables/tableRows";
import {
  occupyTable,
  tellTableState,
  writeAsThere,
  writeTableState,
  writeTaken,
} from "../tables/tableState";
import { isTaken, tableStateOf } from "../tables/tableStates";
import { matchTimers } from "../tables/tableTimers";
import { deleteSavedBillsOf } from "./savedBills";
import { listTableOrders, ordersAt, ordersOfGuests } from "./tableOrders";

/**
 * A table is taken as long as anything is owed there, and each device answers for its own orders. Whatever takes
 * one off its table asks here whether that was the last, in the transaction of its change: then the device frees
 * the table, and says so. Another that has guests there takes it again with its next pull, whatever was lost or
 * crossed on the way. A table without an order of this device is none of its business: somebody may have seated
 * guests there who haven't ordered.
 */

/** After an order has come to the table. One that nobody has to pay, as when all is voided, doesn't take it. */
export function takeTable(reference: string): Promise<void> {
  return occupyTable(reference, async (tx) => {
    return ordersAt(await listOwnOrders(tx), reference).length > 0;
  });
}

/**
 * Frees those of the tables at which nothing is owed any more, and with them those that they are merged with.
 * Gives them for `tellFreed`. It never fails: no payment may, for a table that can be freed by hand.
 */
export async function writeFreed(
  references: readonly string[],
  tx: Statements,
): Promise<readonly string[]> {
  try {
    const orders = await listOwnOrders(tx);
    const tables = await listTables(tx);
    const freed = new Set<string>();
    for (const reference of references) {
      if (reference.trim() === "") continue;
      if (ordersOfGuests(orders, tables, reference).length > 0) continue;
      const group = mergedWith(tables, reference);
      for (const { id } of group) await writeTableState(id, "kosong", tx);
      const numbers = group.length > 0 ? group.map(({ number }) => number) : [reference.trim()];
      for (const number of numbers) freed.add(number);
    }
    return [...freed];
  } catch (error) {
    return noteFailure("free a table", [])(error);
  }
}

/** Once the transaction has ended well. */
export async function tellFreed(tables: readonly string[]): Promise<void> {
  if (tables.length === 0) return;
  for (const table of tables) void tellTableState(table, "kosong");
  await matchTimers(tables);
}

/** For changes that have been written already. */
export async function freeTables(references: readonly string[]): Promise<void> {
  await initDb();
  await tellFreed(await withTransaction((tx) => writeFreed(references, tx)));
}

/**
 * Once the sale is paid, nobody may be asked for it again, and its guests leave. Nothing happens before. Gives
 * the tables for `tellFreed`.
 */
export async function closePaid(salesNum: string, tx: Statements): Promise<readonly string[]> {
  const paid = await tx.queryFirst<{ tableNo: string | null }>(
    "SELECT tableNo FROM tr_saleshead WHERE salesNum = ? AND status = 'paid'",
    [salesNum],
  );
  if (!paid) return [];
  const tables = await deleteSavedBillsOf(salesNum, tx);
  return writeFreed([...tables, readText(paid.tableNo)], tx);
}

const listOwnOrders = async (tx?: Statements) =>
  (await listTableOrders(tx)).filter(({ isOwn }) => isOwn);

/** Whether anybody who pays at this device sits at a table. */
export const hasGuests = async () => (await listOwnOrders()).length > 0;

/**
 * After the merchant's tables have been read: takes those again that another device has freed there while guests
 * of this one still sit at them. The backend hears of it by `postOwedTables`.
 */
export async function holdTables(): Promise<void> {
  await initDb();
  await takeIn(async (tx) => {
    const orders = await listOwnOrders(tx);
    const tables = await listTables(tx);
    for (const table of tables) {
      const isMerged = tableStateOf(table.status) === "gabung";
      if (isTaken(tableStateOf(table.status)) && !(isMerged && isFreeThere(table))) continue;
      const hasGuests = ordersOfGuests(orders, tables, table.number).length > 0;
      if (hasGuests) await writeTaken(table, tx);
      else if (isMerged) await writeAsThere(table, tx);
    }
  });
  await matchTimers();
}

const isFreeThere = ({ syncDate, statusThere }: TableRow) =>
  syncDate !== null && statusThere !== "" && !isTaken(tableStateOf(statusThere));
