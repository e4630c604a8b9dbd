import type { Bill } from "../../shop/orders/bill";
import { billTotals } from "../../shop/orders/billTotals";
import { toUnpaidReceipt } from "../../shop/orders/handOn";
import { getTillSettings } from "../../shop/orders/tillSettings";
import { withCollected } from "../../shop/receipt/unpaidReceipt";
import { openRoute } from "../navigation";

/** Shows the open bill as the guests get it on paper. */
export async function printUnpaid(bill: Bill, packaging?: number): Promise<void> {
  const totals = billTotals(bill, getTillSettings(), packaging);
  openRoute("Receipt", await withCollected(toUnpaidReceipt(bill, totals), bill));
}
