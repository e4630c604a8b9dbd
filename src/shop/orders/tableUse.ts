import { getDb, initDb, type Statements, withTransaction } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { readText } from "../../base/reading";
import { listTables, mergedWith } from "../tables/tableRows";
import { isFreedHere, tellTableState, writeTableState } from "../tables/tableState";
import { tableStateOf } from "../tables/tableStates";
import { matchTimers } from "../tables/tableTimers";
import { deleteSavedBillsOf } from "./savedBills";
import { listTableOrders, ordersAt, ordersOfGuests } from "./tableOrders";

/**
 * A table is taken as long as anything that was ordered there is still to be paid. Whatever takes an order off
 * its table asks here whether that has become free, in the transaction of its change. The device that has taken a
 * table is the one that frees it.
 */

/**
 * Frees those of the tables at which nothing is owed any more, and with them those that they are merged with.
 * Gives them for `tellFreed`. It never fails: no payment may, for a table that can be freed by hand.
 */
export async function writeFreed(
  references: readonly string[],
  tx: Statements,
): Promise<readonly string[]> {
  try {
    const orders = await listTableOrders(tx);
    const tables = await listTables(tx);
    const freed = new Set<string>();
    for (const reference of references) {
      if (reference.trim() === "") continue;
      if (ordersOfGuests(orders, tables, reference).length > 0) continue;
      const group = mergedWith(tables, reference);
      if (group.length > 0 && !group.some(isFreedHere)) continue;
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
  await matchTimers();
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

/**
 * After the merchant's tables have been read. Another device may have freed one there at which guests of this
 * one still sit. Sales without a saved bill were taken over from others, who may have been paid since.
 */
export async function holdTables(): Promise<void> {
  const orders = (await listTableOrders()).filter(({ bill }) => bill);
  const held = (await listTables()).filter(
    ({ number, status }) =>
      tableStateOf(status) === "kosong" && ordersAt(orders, number).length > 0,
  );
  for (const { id } of held) await writeTableState(id, "terisi", getDb());
  await matchTimers();
  for (const { number } of held) void tellTableState(number, "terisi");
}
