import { toNewOrder } from "../../shop/orders/billParams";
import type { BillTotals } from "../../shop/orders/billTotals";
import { activeLines } from "../../shop/orders/lines";
import { markBillSaved } from "../../shop/orders/openBill";
import { drawSalesNum } from "../../shop/orders/savedBills";
import { storeBill } from "../../shop/orders/storeBill";
import { voidDishesOfSavedOrder } from "../../shop/payment/saleOfBill";
import type { OpenOrderState } from "./useOpenOrder";

/**
 * Saves the bill without its voided lines, and draws an order number if it has none. If the order
 * has a stored sale that nobody has paid for, the lines are also voided there. Rejects if the bill
 * can't be saved.
 */
export async function saveShownBill(
  { bill, change }: OpenOrderState,
  { total, ongkirCut }: BillTotals,
): Promise<void> {
  const orderNumber = bill.salesNum || (await drawSalesNum());
  // The bill may have changed while the number was drawn. So the current bill is saved, not the one
  // that was passed.
  const current = change((before) => ({ ...before, salesNum: orderNumber }));
  await storeBill({
    ...toNewOrder({ ...current, lines: activeLines(current.lines) }),
    ...(ongkirCut > 0 && { ongkirCut }),
    total,
  });
  markBillSaved(current.lines, current.salesNum);
  await voidDishesOfSavedOrder(current);
}
