/** Changes saved bills in the database, without opening them on the cashier screen. */

import type { Statements } from "../../base/db/database";
import { readVoucherAndFees, type VoucherAndFees } from "../sales/partlyPaidOrder";
import { billTitle } from "./billParams";
import { billTotals } from "./billTotals";
import type { CartLines } from "./lines";
import { readPricedOrder } from "./order";
import { readSavedBill, type SavedBill } from "./savedBills";
import { getTillSettings } from "./tillSettings";

/**
 * Changes a saved bill in the database, or deletes it if `change` returns null. A changed bill
 * keeps its place in the list of saved bills. Does nothing if the bill no longer exists or can't be
 * read.
 */
export async function changeSavedBill(
  id: string,
  change: (bill: SavedBill) => SavedBill | null,
  tx: Statements,
): Promise<void> {
  const row = await tx.queryFirst<{ payload: string }>(
    "SELECT payload FROM tr_draftorder WHERE id = ?",
    [id],
  );
  const stored = readSavedBill(row?.payload ?? "");
  if (!stored) return;
  const bill = change(stored);
  if (!bill) {
    await tx.run("DELETE FROM tr_draftorder WHERE id = ?", [id]);
    return;
  }
  await tx.run(
    "UPDATE tr_draftorder SET payload = ?, updatedAt = ?, syncDate = NULL WHERE id = ?",
    [JSON.stringify(bill), new Date().toISOString(), id],
  );
}

export function withTable(bill: SavedBill, table: string): SavedBill {
  const { mode, customer = "" } = bill;
  return { ...bill, table, title: billTitle({ mode, table }, customer) };
}

/** Replaces the lines and calculates the total anew. */
export function withItems(bill: SavedBill, items: CartLines): SavedBill {
  const { total } = billTotals(readPricedOrder({ ...bill, items }), getTillSettings());
  return { ...bill, items, total };
}

/** Replaces the voucher and the typed fees. */
export function withVoucherAndFees(
  { ongkirCut, ...bill }: SavedBill,
  { voucher, ...fees }: VoucherAndFees,
): SavedBill {
  return { ...bill, ...fees, voucher: voucher ?? undefined };
}

/**
 * Creates an empty bill for the same guests. It has no voucher and no typed fees: they stay on the
 * bill `from`.
 */
export function createBillForSameGuests(
  from: SavedBill,
  salesNum: string,
  table: string,
): SavedBill {
  const bill = withVoucherAndFees(from, readVoucherAndFees({}));
  return withTable({ ...bill, items: [], total: 0, salesNum, ts: Date.now() }, table);
}
