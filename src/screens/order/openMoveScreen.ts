import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import type { BillTotals } from "../../shop/orders/billTotals";
import { activeLines } from "../../shop/orders/lines";
import { findSavedBillFacts } from "../../shop/orders/savedBills";
import { openRoute } from "../navigation";
import { saveShownBill } from "./saveShownBill";
import type { OpenOrderState } from "./useOpenOrder";

/**
 * Opens a move screen for the order's table. Only saved orders can be moved. So if the order isn't
 * saved with a table yet, it is saved first. Shows an alert if saving fails.
 */
export async function openMoveScreen(
  route: "MoveItems" | "MoveTable",
  openOrder: OpenOrderState,
  totals: BillTotals,
): Promise<void> {
  const { table, salesNum, lines } = openOrder.bill;
  if (!table) return openRoute(route);
  try {
    const stored = salesNum ? await findSavedBillFacts(salesNum) : null;
    if (!stored?.table && activeLines(lines).length > 0) await saveShownBill(openOrder, totals);
    openRoute(route, { from: stored?.table || table });
  } catch {
    appAlert(tr("shift_db_error"));
  }
}
