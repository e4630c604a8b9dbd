import { readCount } from "../../base/reading";
import { whatCounts } from "../../base/whatCounts";
import { NO_ORDER, takeFields, toOrderFields } from "../orders/order";
import type { PayParams, ReceiptParams, SuccessParams } from "../orders/params";
import { listSavedBills, type SavedBillEntry } from "../orders/savedBills";
import { readCharges } from "../sales/billRecords";
import { getGroupPaid } from "../sales/groupPaid";

/** What is still owed of the sale; null when nobody can tell, or it was paid at once. */
export async function findRest({ orderNo = "", splitPaid, total }: SuccessParams) {
  if (!splitPaid || orderNo === "") return null;
  const { grandTotal, paidTotal, payCount } = await getGroupPaid(orderNo);
  return payCount === 0 ? null : Math.max(0, (grandTotal || readCount(total)) - paidTotal);
}

/** What the same guests have still to pay once this sale is paid. */
export async function findNext({ nextNum }: SuccessParams): Promise<SavedBillEntry | null> {
  if (!nextNum) return null;
  return (await listSavedBills()).find(({ salesNum }) => salesNum === nextNum) ?? null;
}

/** The rest of the bill, for the next guest. */
export function toRest(success: SuccessParams, rest: number): PayParams {
  const { orderNo: salesNum, total: orderTotal, items, discount } = success;
  const { clientId, voucherCode, ongkirCut } = success;
  return {
    ...toOrderFields(takeFields(NO_ORDER, { ...success, salesNum })),
    total: rest,
    items,
    discount,
    orderTotal,
    splitGroup: true,
    ...whatCounts({ clientId, voucherCode, ongkirCut }),
    orderCharges: whatCounts(readCharges(success)),
  };
}

export function toPaidReceipt(success: SuccessParams, memberLine: string): ReceiptParams {
  const { orderNo, approvedBy, customerId, nextNum, ...receipt } = success;
  return { ...receipt, no: orderNo, ...(memberLine && { memberLine }), autoPrint: true };
}
