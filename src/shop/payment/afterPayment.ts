import { withoutEmptyFields } from "../../base/withoutEmptyFields";
import { unpaidAmountOf } from "../orders/billTotals";
import { activeLines } from "../orders/lines";
import { NO_ORDER, toOrderFields, withNewFields } from "../orders/order";
import type { PayParams, ReceiptParams, SuccessParams } from "../orders/params";
import { listSavedBills, type SavedBillEntry } from "../orders/savedBills";
import { readCharges } from "../sales/guestsAndCharges";
import { findOpenSale } from "../sales/storedSales";

/**
 * Finds the amount of the sale that is still due after a guest has paid a part; 0 if the sale is
 * paid or void by now. Returns null if one payment has covered the whole sale.
 */
export async function findAmountLeft({
  orderNo = "",
  splitPaid,
}: SuccessParams): Promise<number | null> {
  if (!splitPaid) return null;
  const sale = await findOpenSale(orderNo);
  return sale ? unpaidAmountOf(sale) : 0;
}

/**
 * Finds the guests' next order, with the dishes that they ordered after their first payment. That
 * order is only created once the earlier dishes are fully paid. Returns null if there is none.
 */
export async function findFollowUpOrder({
  nextNum,
}: SuccessParams): Promise<SavedBillEntry | null> {
  if (!nextNum) return null;
  const next = (await listSavedBills()).find(({ salesNum }) => salesNum === nextNum);
  return next && activeLines(next.items).length > 0 ? next : null;
}

/** The parameters for opening the pay screen with the rest of the bill, for the next guest. */
export function toRestPayParams(success: SuccessParams, rest: number): PayParams {
  const { orderNo: salesNum, total: orderTotal, items, discount } = success;
  const { clientId, voucherCode, ongkirCut } = success;
  return {
    ...toOrderFields(withNewFields(NO_ORDER, { ...success, salesNum })),
    total: rest,
    items,
    discount,
    orderTotal,
    splitGroup: true,
    ...withoutEmptyFields({ clientId, voucherCode, ongkirCut }),
    orderCharges: withoutEmptyFields(readCharges(success)),
  };
}

export function toPaidReceipt(success: SuccessParams, memberLine: string): ReceiptParams {
  const { orderNo, approvedBy, customerId, nextNum, ...receipt } = success;
  return { ...receipt, no: orderNo, ...(memberLine && { memberLine }), autoPrint: true, success };
}
