import { logAndReturn } from "../../base/failures";
import { findOpenSale } from "../sales/storedSales";
import type { Bill } from "./bill";
import {
  type BillTotals,
  billTotals,
  divideOrderAtFirstPayment,
  isSaleTotalValid,
  worthBeforeVoucher,
} from "./billTotals";
import { saveOpenBillIf } from "./openBill";
import { getTillSettings } from "./tillSettings";

/**
 * Returns the part of the open order that guests pay next, with its totals. Usually, dishes that
 * were ordered after the first payment are paid last. If there are any, the open bill is saved
 * first.
 */
export async function nextPartToPay(bill: Bill): Promise<[Bill, BillTotals]> {
  const sale = await findOpenSale(bill.salesNum);
  const parts = sale?.sold && divideOrderAtFirstPayment(bill, sale.sold);
  const hasAdded = parts !== undefined && parts.added.lines.length > 0;
  // The payment screen doesn't get the dishes that were ordered after the first payment. So they
  // are saved here. Otherwise they would be lost if the app ended during the payment.
  if (hasAdded)
    await saveOpenBillIf(bill.salesNum).catch(
      logAndReturn("save the dishes that were ordered since"),
    );
  // If the price of a sold dish has changed, the payment gets the whole bill. It refuses such a
  // bill on purpose: otherwise the changed price would be lost.
  const nextPart = sale && hasAdded && isSaleTotalValid(sale, bill) ? parts.sold : bill;
  return [nextPart, billTotals(nextPart, getTillSettings())];
}

/**
 * The price of the dishes for which a voucher can be used. It decides whether the order is large
 * enough for the voucher. After a first payment, only dishes that were ordered later count.
 */
export async function worthForVoucher(bill: Bill): Promise<number> {
  const sold = (await findOpenSale(bill.salesNum))?.sold;
  const counted = sold ? divideOrderAtFirstPayment(bill, sold).added : bill;
  return worthBeforeVoucher(billTotals(counted, getTillSettings()));
}
