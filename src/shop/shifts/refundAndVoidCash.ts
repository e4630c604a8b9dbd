import { DRAWER_CONDITION } from "../../base/db/branchRows";
import { getDb } from "../../base/db/database";
import { readWhole } from "../../base/reading";
import { type Shift, shiftCondition, shiftParams } from "../drawer/shiftLog";
import { isCash } from "../sales/isCash";
import { listPayments, OTHER_TILL_SHIFT_ID } from "../sales/salePayments";

/** A payment of a sale, or a refund. The `amount` of a refund is below 0. */
type Payment = {
  salesNum: string;
  method: string | null;
  /** How a refund was paid, if staff have changed the sale's payment method since; else null. */
  wentBy: string | null;
  amount: number;
  /** The payment was made in this shift, with this till's drawer. */
  isNew: 0 | 1;
  isVoid: 0 | 1;
  /** Another till has paid the refund out of its own drawer. */
  isElsewhere: 0 | 1;
};

/**
 * Returns the shift's cash that isn't among the cash payments of `loadPaymentTotals`: refunds that
 * were paid out in cash (below 0), also for sales of earlier shifts, and the cash payments of void
 * sales.
 */
export async function loadRefundAndVoidCash(shift: Shift): Promise<number> {
  // Sorted as this till has stored them. In the same sequence it has calculated how much of each
  // refund the cashier pays in cash.
  const rows = await getDb().query<Payment>(
    `SELECT sale.salesNum, payment.paymentMethod AS method, payment.paymentType AS wentBy, payment.amount,
       ${shiftCondition("payment", "COALESCE(payment.createdAt, sale.salesDate)")} AS isNew, sale.status = 'void' AS isVoid,
       payment.shiftId IS '${OTHER_TILL_SHIFT_ID}' AS isElsewhere
     FROM tr_salespayment AS payment JOIN tr_saleshead AS sale ON sale.salesNum = payment.salesNum
     WHERE sale.salesNum IN (
         SELECT salesNum FROM tr_salespayment AS refund
         WHERE paymentMethod = 'Refund'
           AND (shiftId = '${OTHER_TILL_SHIFT_ID}' OR ${shiftCondition("refund", "createdAt")}))
       AND ${DRAWER_CONDITION}
     ORDER BY payment.rowid`,
    [...shiftParams(shift), ...shiftParams(shift), shift.branchId ?? ""],
  );
  let refundAndVoidCash = 0;
  for (const salesNum of new Set(rows.map((row) => row.salesNum))) {
    const payments = rows.filter((row) => row.salesNum === salesNum);
    const isOwn = payments.some(({ amount }) => amount > 0);
    const paidElsewhere = isOwn ? 0 : sumCash(await listPayments(salesNum, getDb()));
    refundAndVoidCash += sumRefundAndVoidCash(payments, paidElsewhere);
  }
  return refundAndVoidCash;
}

/**
 * Returns what one sale adds to `loadRefundAndVoidCash`. Refunds are paid in cash until the sale's
 * cash is used up, whichever till pays them. Example: guests have paid 60,000 in cash and 40,000 by
 * card. Of two refunds of 50,000, the first is all cash, and the second has 10,000 in cash. But if
 * `wentBy` is set, the whole refund was paid in that way. `paidElsewhere`: the cash payments of a
 * sale that was pulled from the backend. No shift of this till has counted them.
 */
function sumRefundAndVoidCash(payments: readonly Payment[], paidElsewhere: number): number {
  const isVoid = payments.some((payment) => payment.isVoid);
  let cashLeft = paidElsewhere + sumCash(payments);
  let refundAndVoidCash = isVoid ? sumCash(payments.filter(({ isNew }) => isNew)) : 0;
  for (const { wentBy, isNew, ...refund } of payments.filter(isRefund)) {
    const amount = -readWhole(refund.amount);
    let cash = Math.min(cashLeft, amount);
    if (wentBy === null) cashLeft -= cash;
    else cash = isCash(wentBy) ? amount : 0;
    if (isNew) refundAndVoidCash -= cash;
  }
  // No cash of a void sale stays in the drawer, unless another till paid a refund or staff have
  // changed the payment method.
  const hasNoCashLeft =
    isVoid && payments.every(({ isElsewhere, wentBy }) => !isElsewhere && wentBy === null);
  return hasNoCashLeft ? refundAndVoidCash - cashLeft : refundAndVoidCash;
}

const isRefund = ({ method }: Payment) => method === "Refund";

/** Adds up the cash payments, without the refunds. */
function sumCash(payments: readonly Pick<Payment, "method" | "amount">[]): number {
  return payments
    .filter(({ method, amount }) => isCash(method) && amount > 0)
    .reduce((sum, { amount }) => sum + readWhole(amount), 0);
}
