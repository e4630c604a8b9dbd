import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { activeLines } from "../../shop/orders/lines";
import { toTableOrder } from "../../shop/orders/loadBill";
import { getOpenBill } from "../../shop/orders/openBill";
import type { CashierParams } from "../../shop/orders/params";
import { listTableOrders, ordersOfGuests } from "../../shop/orders/tableOrders";
import { canonTableNo } from "../../shop/tables/floorPlan";
import { findTable, listTables, mergedWith } from "../../shop/tables/tableRows";
import { isTaken, tableStateOf } from "../../shop/tables/tableStates";
import { openRoute } from "../navigation";
import { askAboutTable } from "./askAboutTable";

/**
 * Opens what its guests have to pay, or begins an order for these guests. What a screen shows may be older than
 * the last move, so the orders are read anew.
 */
export async function openTableOrder(table: string, guests?: CashierParams): Promise<void> {
  if (isOpenAt(table)) return openRoute("Cashier");
  try {
    const [all, tables] = await Promise.all([listTableOrders(), listTables()]);
    if (mergedWith(tables, table).some(({ number }) => isOpenAt(number)))
      return openRoute("Cashier");
    const orders = ordersOfGuests(all, tables, table);
    const state = tableStateOf(findTable(tables, table)?.status);
    const isTakenElsewhere = orders.length === 0 && isTaken(state);
    if (isTakenElsewhere && !(await askAboutTable({ number: table, state }))) return;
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
