import { cashierMode } from "../sales/saleNames";
import type { CashierParams } from "./params";
import type { SavedBillEntry } from "./savedBills";

/** Opens a saved bill in the cashier. It stays saved until it is paid. */
export function toLoadedBill(entry: SavedBillEntry): CashierParams {
  const { id, badge, title, detail, total, items, mode, ...context } = entry;
  return { loadItems: items, mode: cashierMode(mode), ...context };
}

/**
 * Opens the bill, which may stand at a table that this one is merged with, or begins one for these guests. The
 * cashier asks before its own bill makes way.
 */
export function toTableOrder(
  table: string,
  bill: SavedBillEntry | null,
  guests: CashierParams = {},
): CashierParams {
  return bill ? { table, ...toLoadedBill(bill) } : { ...guests, loadItems: [], table };
}
