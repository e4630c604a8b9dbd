import type { Bill } from "../../shop/orders/bill";
import type { BillTotals } from "../../shop/orders/billTotals";
import { toUnpaidReceipt } from "../../shop/orders/handOn";
import { withCollected } from "../../shop/receipt/unpaidReceipt";
import { openRoute } from "../navigation";

/** Shows the open bill as the guests get it on paper. */
export async function printUnpaid(bill: Bill, totals: BillTotals): Promise<void> {
  openRoute("Receipt", await withCollected(toUnpaidReceipt(bill, totals), bill));
}
