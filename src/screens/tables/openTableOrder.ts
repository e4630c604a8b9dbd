import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { activeLines } from "../../shop/orders/lines";
import { toTableOrder } from "../../shop/orders/loadBill";
import { getOpenBill } from "../../shop/orders/openBill";
import type { CashierParams } from "../../shop/orders/params";
import { listTableOrders, ordersAt } from "../../shop/orders/tableOrders";
import { canonTableNo } from "../../shop/tables/floorPlan";
import { openRoute } from "../navigation";

/**
 * Opens what stands at the table, or begins an order for these guests. What a screen shows may be older than
 * the last move, so the orders are read anew.
 */
export async function openTableOrder(table: string, guests?: CashierParams): Promise<void> {
  if (isOpenAt(table)) return openRoute("Cashier");
  try {
    const orders = ordersAt(await listTableOrders(), table);
    openRoute("Cashier", toTableOrder(table, orders, guests));
  } catch {
    appAlert(tr("shift_db_error"));
  }
}

/** The open cashier has an order for the table, which nobody may have saved yet. */
export function isOpenAt(table: string): boolean {
  const bill = getOpenBill();
  if (!bill || activeLines(bill.lines).length === 0) return false;
  return canonTableNo(bill.table) === canonTableNo(table);
}
