import type { Statements } from "../../base/db/database";
import { atTable, changeSavedBill } from "../orders/changeBill";
import { followSavedBill } from "../orders/openBill";
import { writeSaleTable } from "../orders/saleTable";
import type { TableOrder } from "../orders/tableOrders";

/**
 * Orders that change their table as they are, with number, payments, member and voucher. What the tables
 * themselves are afterwards is up to whoever moves them. Gives what is to be told once the transaction has ended
 * well: to the backend, and to the open cashier.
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
