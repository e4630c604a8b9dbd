import type { Statements } from "../../base/db/database";
import { changeSavedBill, withTable } from "../orders/changeBill";
import { moveSaleToTable } from "../orders/moveSaleToTable";
import { changeIfOpen } from "../orders/openBill";
import type { TableOrder } from "../orders/tableOrders";

/**
 * Moves whole orders to another table. They keep their number, payments, member and voucher. The
 * caller has to change the state of the tables. Call the returned function once the transaction has
 * succeeded: it reports the move to the backend and updates the cashier screen.
 */
export async function moveOrdersToTable(
  orders: readonly TableOrder[],
  table: string,
  tx: Statements,
): Promise<() => void> {
  const steps: (() => void)[] = [];
  for (const { salesNum, isSale, bill } of orders) {
    if (bill) await changeSavedBill(bill.id, (saved) => withTable(saved, table), tx);
    if (isSale) steps.push(await moveSaleToTable(salesNum, table, tx));
    steps.push(() => changeIfOpen(salesNum, (open) => ({ ...open, table })));
  }
  return () => {
    for (const step of steps) step();
  };
}
