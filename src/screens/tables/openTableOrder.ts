import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { toTableOrder } from "../../shop/orders/loadBill";
import { listTableOrders, ordersAt } from "../../shop/orders/tableOrders";
import { openRoute } from "../navigation";

/** What a screen shows may be older than the last move, so the orders are read anew. */
export async function openTableOrder(table: string): Promise<void> {
  try {
    const orders = ordersAt(await listTableOrders(), table);
    openRoute("Cashier", toTableOrder(table, orders));
  } catch {
    appAlert(tr("shift_db_error"));
  }
}
