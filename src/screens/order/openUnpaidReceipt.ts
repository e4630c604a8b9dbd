import type { Bill } from "../../shop/orders/bill";
import { toUnpaidReceipt } from "../../shop/orders/billParams";
import { billTotals } from "../../shop/orders/billTotals";
import { getTillSettings } from "../../shop/orders/tillSettings";
import { withPaidAmounts } from "../../shop/receipt/unpaidReceipt";
import { openRoute } from "../navigation";

/** Opens the receipt of the unpaid bill, where the cashier can print it. */
export async function openUnpaidReceipt(bill: Bill): Promise<void> {
  const totals = billTotals(bill, getTillSettings());
  openRoute("Receipt", await withPaidAmounts(toUnpaidReceipt(bill, totals), bill));
}
