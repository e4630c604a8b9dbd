import type { Statements } from "../../base/db/database";
import { isRecord, parseJson, readList } from "../../base/reading";
import { type CartLine, itemTotal } from "../sales/cartLine";
import { billTotals } from "./billTotals";
import { billTitle } from "./handOn";
import { activeLines, type CartLines } from "./lines";
import type { SavedBill } from "./savedBills";
import { getTillSettings } from "./tillSettings";

/** Saved bills that change while they wait. */

/**
 * Changes a bill in its place, so that it stays as old as it is; null takes it away. Nothing happens when it
 * has gone.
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
  const stored = parseJson(row?.payload ?? "");
  if (!isRecord(stored)) return;
  const bill = change({ ...(stored as SavedBill), items: readList(stored.items) as CartLine[] });
  if (!bill) {
    await tx.run("DELETE FROM tr_draftorder WHERE id = ?", [id]);
    return;
  }
  await tx.run(
    "UPDATE tr_draftorder SET payload = ?, updatedAt = ?, syncDate = NULL WHERE id = ?",
    [JSON.stringify(bill), new Date().toISOString(), id],
  );
}

export function atTable(bill: SavedBill, table: string): SavedBill {
  const { mode, customer = "" } = bill;
  return { ...bill, table, title: billTitle({ mode, table, customer }) };
}

/** With other lines, and what they come to. */
export function withItems(
  bill: SavedBill,
  items: CartLines,
  isCharged = hasCharges(bill),
): SavedBill {
  const next = { ...bill, items };
  const { ongkir = 0, mode, voucher = null } = next;
  const { total } = isCharged
    ? billTotals({ lines: items, mode, voucher, ongkir }, getTillSettings())
    : { total: plainTotal(next) };
  return { ...next, total };
}

/** Whether service and rounding are in the total already. Bills that the cashier saves have plain sums. */
export function hasCharges(bill: SavedBill): boolean {
  return bill.total !== plainTotal(bill);
}

function plainTotal({ items, ongkir = 0, ongkirCut = 0 }: SavedBill): number {
  return activeLines(items).reduce((sum, line) => sum + itemTotal(line), ongkir - ongkirCut);
}
