import type { Bill } from "../../shop/orders/bill";
import { type BillTotals, billTotals } from "../../shop/orders/billTotals";
import { partAdded } from "../../shop/orders/openBill";
import { getTillSettings } from "../../shop/orders/tillSettings";

/** What of the open order can be paid now, and what that comes to. */
export async function takeRest(bill: Bill, packaging?: number): Promise<[Bill, BillTotals]> {
  const rest = await partAdded(bill);
  return [rest, billTotals(rest, getTillSettings(), packaging)];
}
