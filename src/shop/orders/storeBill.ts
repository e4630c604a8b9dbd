import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { IS_OPEN_SALE } from "../../base/db/openSales";
import { noteFailure } from "../../base/failures";
import { readText } from "../../base/reading";
import { getBranchId } from "../../session/binding";
import { canonTableNo } from "../tables/floorPlan";
import { moveTimer } from "../tables/tableTimers";
import { billTotals } from "./billTotals";
import type { NewOrder } from "./params";
import { writeSaleTable } from "./saleTable";
import {
  deleteSavedBillsOf,
  findStored,
  insertBill,
  type SavedBill,
  type SavedBillEntry,
} from "./savedBills";
import { takeTable, tellFreed, writeFreed } from "./tableUse";
import { getTillSettings } from "./tillSettings";

/** Bills are saved and deleted together with what that means for their tables. */

/** Without a total, it has what the guests will pay; without a branch, it is the bound one's. */
export type BillToStore = NewOrder & Partial<Pick<SavedBill, "total" | "branchId">>;

/**
 * Stores the bill in place of whatever had its number, and takes its table; where its guests have sat before
 * turns free. Rejects when nothing was stored; then the earlier bill is still there.
 */
export async function storeBill(order: BillToStore): Promise<void> {
  const { items: lines, mode, voucher = null, ongkir = 0, salesNum = "", table = "" } = order;
  const { total } = billTotals({ lines, mode, voucher, ongkir }, getTillSettings());
  const bill: SavedBill = {
    ...order,
    total: order.total ?? total,
    branchId: order.branchId ?? getBranchId(),
    ts: Date.now(),
  };
  await initDb();
  const { freed, tellSale } = await withTransaction(async (tx) => {
    // What somebody has saved stays so, whatever the till does with it.
    const stored = await findStored(salesNum, tx);
    if (stored && !stored.isKeptByTill) delete bill.isKeptByTill;
    const former = await deleteSavedBillsOf(salesNum, tx);
    await insertBill(bill, tx);
    const sale = await takeSaleAlong(salesNum, table, tx);
    return { freed: await writeFreed([...former, sale.left], tx), tellSale: sale.tell };
  });
  tellSale();
  // The bill is safe; the floor can be put right by hand.
  const [left] = freed;
  if (left && table) await moveTimer(left, table).catch(noteFailure("move a table's timer"));
  await takeTable(table).catch(noteFailure("take a table"));
  await tellFreed(freed);
}

/** Of an order that is paid in part, the sale stands at the same table. `left`: where it stood before. */
async function takeSaleAlong(
  salesNum: string,
  table: string,
  tx: Statements,
): Promise<{ left: string; tell: () => void }> {
  const sale = await tx.queryFirst<{ tableNo: string | null }>(
    `SELECT tableNo FROM tr_saleshead
     WHERE salesNum = ? AND ${IS_OPEN_SALE}`,
    [salesNum],
  );
  const left = readText(sale?.tableNo);
  if (!sale || canonTableNo(left) === canonTableNo(table)) return { left: "", tell: () => {} };
  return { left, tell: await writeSaleTable(salesNum, table, tx) };
}

/** Somebody has thrown it away. */
export async function deleteSavedBill({
  id,
  table = "",
}: Pick<SavedBillEntry, "id" | "table">): Promise<void> {
  await initDb();
  const freed = await withTransaction(async (tx) => {
    const { changes } = await tx.run("DELETE FROM tr_draftorder WHERE id = ?", [id]);
    // By a second tap others may sit there.
    return changes > 0 ? writeFreed([table], tx) : [];
  });
  await tellFreed(freed);
}
