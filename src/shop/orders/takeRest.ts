import { noteFailure } from "../../base/failures";
import { findOpenSale } from "../sales/storedSales";
import type { Bill } from "./bill";
import {
  type BillTotals,
  billTotals,
  divideOrder,
  isAsSold,
  worthBeforeVoucher,
} from "./billTotals";
import { storeInFront } from "./openBill";
import { getTillSettings } from "./tillSettings";

/** What of the open order is paid next, and what that comes to: what was sold, before what was ordered since. */
export async function takeRest(bill: Bill, packaging?: number): Promise<[Bill, BillTotals]> {
  const sale = await findOpenSale(bill.salesNum);
  const parts = sale?.sold && divideOrder(bill, sale.sold);
  const hasAdded = parts !== undefined && parts.added.lines.length > 0;
  // The app may end at the payment, which has only what was sold.
  if (hasAdded) await storeInFront(bill.salesNum).catch(noteFailure("keep what was ordered since"));
  // Another price of what was sold is refused, and not lost.
  const rest = sale && hasAdded && isAsSold(sale, bill) ? parts.sold : bill;
  return [rest, billTotals(rest, getTillSettings(), packaging)];
}

/** By what a voucher is judged that is put on the order now: it counts for what was ordered since a guest has paid. */
export async function worthForVoucher(bill: Bill): Promise<number> {
  const sold = (await findOpenSale(bill.salesNum))?.sold;
  const counted = sold ? divideOrder(bill, sold).added : bill;
  return worthBeforeVoucher(billTotals(counted, getTillSettings()));
}
