import type { BillTotals } from "../../shop/orders/billTotals";
import { toNewOrder } from "../../shop/orders/handOn";
import { activeLines } from "../../shop/orders/lines";
import { noteBillStored } from "../../shop/orders/openBill";
import { drawSalesNum } from "../../shop/orders/savedBills";
import { storeBill } from "../../shop/orders/storeBill";
import { matchSavedOrder } from "../../shop/payment/storedBill";
import type { CartDetail } from "./useCartDetail";

/** Saves the bill as it is shown, without what was voided. Rejects when it could not be stored. */
export async function storeDetail(
  { bill, change }: CartDetail,
  { total, ongkirCut }: BillTotals,
): Promise<void> {
  const drawn = bill.salesNum || (await drawSalesNum());
  // What is written below is what is on the screen after the draw.
  const now = change((before) => ({ ...before, salesNum: drawn }));
  await storeBill({
    ...toNewOrder({ ...now, lines: activeLines(now.lines) }),
    ...(ongkirCut > 0 && { ongkirCut }),
    total,
  });
  noteBillStored(now.lines, now.salesNum);
  await matchSavedOrder(now);
}
