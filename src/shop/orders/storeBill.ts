/** Saves and deletes bills, and keeps the state of their tables up to date. */

import { initDb, type Transaction, withTransaction } from "../../base/db/database";
import { OPEN_SALE_CONDITION } from "../../base/db/openSales";
import { logAndReturn } from "../../base/failures";
import { readText } from "../../base/reading";
import { getBranchId } from "../../session/binding";
import { isSameTable } from "../tables/tableNumbers";
import { moveTimer } from "../tables/tableTimers";
import { billTotals } from "./billTotals";
import { moveSaleToTable } from "./moveSaleToTable";
import { readPricedOrder } from "./order";
import type { NewOrder } from "./params";
import {
  deleteSavedBillsWithNumber,
  findSavedBillFacts,
  insertBill,
  type SavedBill,
  type SavedBillEntry,
} from "./savedBills";
import { freeTablesInTransaction, occupyIfOrdered, reportFreedTables } from "./tableUse";
import { getTillSettings } from "./tillSettings";

/**
 * A bill for `storeBill`. If `total` is missing, it is calculated. If `branchId` is missing, the
 * bill belongs to this device's branch.
 */
export type BillToStore = NewOrder & Partial<Pick<SavedBill, "total" | "branchId">>;

/**
 * Saves the bill. If there is a saved bill with the same number, replaces it. The bill's table is
 * then marked as occupied, unless all dishes are voided. If the earlier bill had another table,
 * that table is freed, unless this device has another unpaid order there. An unpaid sale of the
 * order also gets the new table. If the bill can't be saved, this rejects, and the earlier bill
 * stays.
 */
export async function storeBill(order: BillToStore): Promise<void> {
  const { salesNum = "", table = "" } = order;
  const { total } = billTotals(readPricedOrder(order), getTillSettings());
  const bill: SavedBill = {
    ...order,
    total: order.total ?? total,
    branchId: order.branchId ?? getBranchId(),
    ts: Date.now(),
  };
  await initDb();
  const freed = await withTransaction(async (tx) => {
    // If the cashier has saved this bill before, it still counts as saved by the cashier.
    const stored = await findSavedBillFacts(salesNum, tx);
    if (stored && !stored.isKeptByTill) delete bill.isKeptByTill;
    const formerTables = await deleteSavedBillsWithNumber(salesNum, tx);
    await insertBill(bill, tx);
    const left = await moveSaleToTableOfBill(salesNum, table, tx);
    return freeTablesInTransaction([...formerTables, left], tx);
  });
  // The bill is saved by now, so a failure here is only logged. Staff can correct the tables by
  // hand.
  const [left] = freed;
  if (left && table) await moveTimer(left, table).catch(logAndReturn("move a table's timer"));
  await occupyIfOrdered(table).catch(logAndReturn("occupy a table"));
  await reportFreedTables(freed);
}

/**
 * Moves the stored sale of an order to the table of its bill, if the sale isn't fully paid. Returns
 * the sale's former table; empty if the sale wasn't moved.
 */
async function moveSaleToTableOfBill(
  salesNum: string,
  table: string,
  tx: Transaction,
): Promise<string> {
  const sale = await tx.queryFirst<{ tableNo: string | null }>(
    `SELECT tableNo FROM tr_saleshead
     WHERE salesNum = ? AND ${OPEN_SALE_CONDITION}`,
    [salesNum],
  );
  const left = readText(sale?.tableNo);
  if (!sale || isSameTable(left, table)) return "";
  await moveSaleToTable(salesNum, table, tx);
  return left;
}

/** Deletes the saved bill. Frees its table, unless this device has another unpaid order there. */
export async function deleteSavedBill({
  id,
  table = "",
}: Pick<SavedBillEntry, "id" | "table">): Promise<void> {
  await initDb();
  const freed = await withTransaction(async (tx) => {
    const { changes } = await tx.run("DELETE FROM tr_draftorder WHERE id = ?", [id]);
    // If the cashier taps twice, the bill is already deleted. The table then stays as it is,
    // because the next guests may sit there.
    return changes > 0 ? freeTablesInTransaction([table], tx) : [];
  });
  await reportFreedTables(freed);
}
