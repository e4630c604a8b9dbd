import type { CashierParams } from "./params";
import { cashierMode, type SavedBillEntry } from "./savedBills";
import type { TableOrder } from "./tableOrders";

/** Opens a saved bill in the cashier. It stays saved until it is paid. */
export function toLoadedBill(entry: SavedBillEntry): CashierParams {
  const { id, badge, title, detail, total, items, mode, ...context } = entry;
  return { loadItems: items, mode: cashierMode(mode), ...context };
}

/**
 * Opens the newest of the orders, which may stand at a table that this one is merged with, or begins one for
 * these guests. The cashier asks before its own bill makes way.
 */
export function toTableOrder(
  table: string,
  orders: readonly TableOrder[],
  guests: CashierParams = {},
): CashierParams {
  const bill = orders.find((order) => order.bill)?.bill;
  return bill ? { table, ...toLoadedBill(bill) } : { ...guests, loadItems: [], table };
}
