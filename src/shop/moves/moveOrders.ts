import type { Statements } from "../../base/db/database";
import { atTable, changeSavedBill } from "../orders/changeBill";
import { followSavedBill } from "../orders/openBill";
import { writeSaleTable } from "../orders/saleTable";
import type { TableOrder } from "../orders/tableOrders";

/**
 * Moves whole orders to another table. They keep their number, payments, member and voucher. The
 * caller has to change the state of the tables. Call the returned function once the transaction has
 * succeeded: it reports the move to the backend and updates the cashier screen.
 */
export async function writeNewTable(
  orders: readonly TableOrder[],
  table: string,
  tx: Statements,
): Promise<() => void> {
  const steps: (() => void)[] = [];
  for (const { salesNum, isSale, bill } of orders) {
    if (bill) await changeSavedBill(bill.id, (saved) => atTable(saved, table), tx);
    if (isSale) steps.push(await writeSaleTable(salesNum, table, tx));
    steps.push(() => followSavedBill(salesNum, (open) => ({ ...open, table })));
  }
  return () => {
    for (const tell of steps) tell();
  };
}
