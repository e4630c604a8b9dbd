import type { Bill } from "../../shop/orders/bill";
import { toUnpaidReceipt } from "../../shop/orders/handOn";
import { withCollected } from "../../shop/receipt/unpaidReceipt";
import { openRoute } from "../navigation";
import { takeRest } from "./takeRest";

/** Shows the open bill as the guests get it on paper. */
export async function printUnpaid(order: Bill, packaging?: number): Promise<void> {
  const [bill, totals] = await takeRest(order, packaging);
  openRoute("Receipt", await withCollected(toUnpaidReceipt(bill, totals), bill));
}
