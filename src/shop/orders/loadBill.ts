import { toCashierMode } from "../sales/saleNames";
import type { CashierParams } from "./params";
import type { SavedBillEntry } from "./savedBills";

/**
 * Creates the parameters that open a saved bill on the cashier screen. The bill also stays in the
 * list of saved bills until it is paid or deleted.
 */
export function toLoadParams(entry: SavedBillEntry): CashierParams {
  const { id, badge, title, detail, total, items, mode, ...context } = entry;
  return { loadItems: items, mode: toCashierMode(mode), ...context };
}

/**
 * Creates the parameters that open a table's saved bill on the cashier screen. If `bill` is null,
 * they begin a new bill for `guests`. A saved bill that has a table keeps it, even if that is
 * another one that is merged with `table`.
 */
export function toTableOrderParams(
  table: string,
  bill: SavedBillEntry | null,
  guests: CashierParams = {},
): CashierParams {
  return bill ? { table, ...toLoadParams(bill) } : { ...guests, loadItems: [], table };
}
