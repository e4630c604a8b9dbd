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
 * Returns the cash that `loadPaymentTotals` lacks: refunds that were paid in this shift, also for
 * sales of earlier shifts, and the cash payments of void sales. Usually below 0.
 */
export async function loadUncountedCash(shift: Shift): Promise<number> {
  // Sorted in the sequence in which this till has stored them: with the same sequence it told
  // cashiers how much of each refund to pay in cash.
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
  let beside = 0;
  for (const salesNum of new Set(rows.map((row) => row.salesNum))) {
    const payments = rows.filter((row) => row.salesNum === salesNum);
    const isOwn = payments.some(({ amount }) => amount > 0);
    const paidElsewhere = isOwn ? 0 : sumCash(await listPayments(salesNum, getDb()));
    beside += sumUncountedCash(payments, paidElsewhere);
  }
  return beside;
}

/**
 * Returns the cash of one sale that `loadPaymentTotals` lacks. Unless `wentBy` says how a refund
 * was paid, it counts as cash up to the amount that earlier refunds have left of the sale's cash,
 * whichever till paid them. `paidElsewhere`: the cash payments of a sale that was pulled from the
 * backend. No shift of this till has counted them.
 */
function sumUncountedCash(payments: readonly Payment[], paidElsewhere: number): number {
  const isVoid = payments.some((payment) => payment.isVoid);
  let left = paidElsewhere + sumCash(payments);
  let beside = isVoid ? sumCash(payments.filter(({ isNew }) => isNew)) : 0;
  for (const { wentBy, isNew, ...refund } of payments.filter(isRefund)) {
    const amount = -readWhole(refund.amount);
    let cash = Math.min(left, amount);
    if (wentBy === null) left -= cash;
    else cash = isCash(wentBy) ? amount : 0;
    if (isNew) beside -= cash;
  }
  // No cash of a void sale stays in the drawer, unless another till paid a refund or staff have
  // changed the payment method.
  const isGone =
    isVoid && payments.every(({ isElsewhere, wentBy }) => !isElsewhere && wentBy === null);
  return isGone ? beside - left : beside;
}

const isRefund = ({ method }: Payment) => method === "Refund";

/** Adds up the cash payments, without the refunds. */
function sumCash(payments: readonly Pick<Payment, "method" | "amount">[]): number {
  return payments
    .filter(({ method, amount }) => isCash(method) && amount > 0)
    .reduce((sum, { amount }) => sum + readWhole(amount), 0);
}
