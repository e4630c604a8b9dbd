/**
 * Marks tables as occupied while they have an unpaid order of this device, and frees them when the
 * last one ends. A table that hasn't had an order yet isn't freed: guests may sit there who will
 * still order.
 */

import {
  initDb,
  type Statements,
  withPullTransaction,
  withTransaction,
} from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { readText } from "../../base/reading";
import { listMergedTables, listTables, type TableRow } from "../tables/tableRows";
import {
  applyBackendState,
  markTableOccupied,
  occupyTable,
  recordAndPostTableState,
  writeTableState,
} from "../tables/tableState";
import { hasSeatedGuests, tableStateOf } from "../tables/tableStates";
import { updateTimers } from "../tables/tableTimers";
import { deleteSavedBillsWithNumber } from "./savedBills";
import { listTableOrders, ordersAt, ordersAtTableGroup } from "./tableOrders";

/**
 * Marks a table as occupied. Call it after an order was saved for this table or moved to it. Does
 * nothing if this device has no unpaid order for the table, for example because all dishes are
 * voided.
 */
export function occupyIfOrdered(reference: string): Promise<void> {
  return occupyTable(reference, async (tx) => {
    return ordersAt(await listOwnOrders(tx), reference).length > 0;
  });
}

/**
 * Frees those of the tables that have no unpaid order of this device any more. Merged tables are
 * only freed together. Returns the freed tables: pass them to `reportFreedTables` after the
 * transaction. Never rejects, because a payment must not fail because of a table.
 */
export async function freeTablesInTransaction(
  references: readonly string[],
  tx: Statements,
): Promise<readonly string[]> {
  try {
    const orders = await listOwnOrders(tx);
    const tables = await listTables(tx);
    const freed = new Set<string>();
    for (const reference of references) {
      if (reference.trim() === "") continue;
      if (ordersAtTableGroup(orders, tables, reference).length > 0) continue;
      const group = listMergedTables(tables, reference);
      for (const { id } of group) await writeTableState(id, "kosong", tx);
      const numbers = group.length > 0 ? group.map(({ number }) => number) : [reference.trim()];
      for (const number of numbers) freed.add(number);
    }
    return [...freed];
  } catch (error) {
    return logAndReturn("free a table", [])(error);
  }
}

/**
 * Reports freed tables to the backend and ends their timers. Call it after the transaction has
 * succeeded.
 */
export async function reportFreedTables(tables: readonly string[]): Promise<void> {
  if (tables.length === 0) return;
  for (const table of tables) void recordAndPostTableState(table, "kosong");
  await updateTimers(tables);
}

/**
 * Frees those of the tables that have no unpaid order of this device any more, and reports that to
 * the backend. It begins a transaction of its own.
 */
export async function freeTablesWithoutOrders(references: readonly string[]): Promise<void> {
  await initDb();
  await reportFreedTables(await withTransaction((tx) => freeTablesInTransaction(references, tx)));
}

/**
 * Deletes the saved bill of a fully paid sale. Frees its tables, unless this device has another
 * unpaid order there. Does nothing if the sale isn't fully paid yet. Returns the freed tables: pass
 * them to `reportFreedTables` after the transaction.
 */
export async function deletePaidBill(salesNum: string, tx: Statements): Promise<readonly string[]> {
  const paid = await tx.queryFirst<{ tableNo: string | null }>(
    "SELECT tableNo FROM tr_saleshead WHERE salesNum = ? AND status = 'paid'",
    [salesNum],
  );
  if (!paid) return [];
  const tables = await deleteSavedBillsWithNumber(salesNum, tx);
  return freeTablesInTransaction([...tables, readText(paid.tableNo)], tx);
}

const listOwnOrders = async (tx?: Statements) =>
  (await listTableOrders(tx)).filter(({ isOwn }) => isOwn);

/** Whether any table has an unpaid order of this device. */
export const hasOrdersAtTables = async () => (await listOwnOrders()).length > 0;

/**
 * Whether a table that is free in the backend has an unpaid order of another till on this device.
 * Its guests may have paid since the last pull of the sales.
 */
export async function hasOrdersAtFreeTables(): Promise<boolean> {
  const orders = (await listTableOrders()).filter(({ isOwn }) => !isOwn);
  if (orders.length === 0) return false;
  return (await listTables()).some(
    ({ number, status }) =>
      !hasSeatedGuests(tableStateOf(status)) && ordersAt(orders, number).length > 0,
  );
}

/**
 * Marks tables as occupied again if another device has freed them, although they have an unpaid
 * order of this device. If a merged table has no such order, and nobody sits there according to the
 * backend, it gets the backend's state. Call it after a pull of the tables. `reportPendingTables`
 * reports the change to the backend.
 */
export async function occupyTablesWithOrders(): Promise<void> {
  await initDb();
  await withPullTransaction(async (tx) => {
    const orders = await listOwnOrders(tx);
    const tables = await listTables(tx);
    for (const table of tables) {
      const isMerged = tableStateOf(table.status) === "gabung";
      if (hasSeatedGuests(tableStateOf(table.status)) && !(isMerged && isFreeInBackend(table)))
        continue;
      const hasOrders = ordersAtTableGroup(orders, tables, table.number).length > 0;
      if (hasOrders) await markTableOccupied(table, tx);
      else if (isMerged) await applyBackendState(table, tx);
    }
  });
  await updateTimers();
}

const isFreeInBackend = ({ syncDate, statusThere }: TableRow) =>
  syncDate !== null && statusThere !== "" && !hasSeatedGuests(tableStateOf(statusThere));
