import type { Transaction } from "../../base/db/database";
import { changeSavedBill, withTable } from "../orders/changeBill";
import { moveSaleToTable } from "../orders/moveSaleToTable";
import { changeIfOpen } from "../orders/openBill";
import type { TableOrder } from "../orders/tableOrders";

/**
 * Moves whole orders to another table. They keep their number, payments, member and voucher. The
 * caller has to change the state of the tables. The backend and the cashier screen are informed
 * once the transaction has succeeded.
 */
export async function moveOrdersToTable(
  orders: readonly TableOrder[],
  table: string,
  tx: Transaction,
): Promise<void> {
  for (const { salesNum, isSale, bill } of orders) {
    if (bill) await changeSavedBill(bill.id, (saved) => withTable(saved, table), tx);
    if (isSale) await moveSaleToTable(salesNum, table, tx);
    tx.afterCommit(() => changeIfOpen(salesNum, (open) => ({ ...open, table })));
  }
}
