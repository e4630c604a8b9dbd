import { IN_DRAWER_OF_BRANCH } from "../../base/db/branchRows";
import { getDb } from "../../base/db/database";
import { readWhole } from "../../base/reading";
import { inShift, isInShift, type Shift } from "../drawer/shiftLog";
import { isCash } from "../sales/isCash";
import { listPayments, OTHER_DRAWER } from "../sales/salePayments";

/** Money that came in for a sale, or below 0 went back. */
type Payment = {
  salesNum: string;
  method: string | null;
  /** By what a refund went, where the sale was corrected since. */
  wentBy: string | null;
  amount: number;
  /** It moved in the shift, through its drawer. */
  isNew: 0 | 1;
  isVoid: 0 | 1;
  /** Another till has given it back, out of its own drawer. */
  isElsewhere: 0 | 1;
};

/**
 * What the drawer holds beside the cash tenders of a shift, usually less than nothing: the money of a sale may
 * be given back in a later shift than its own, and the cash of void sales isn't among the tenders.
 */
export async function loadRefundedCash(shift: Shift): Promise<number> {
  // In the order in which this till heard of them: by that it has told its cashiers what to give back in cash.
  const rows = await getDb().query<Payment>(
    `SELECT sale.salesNum, payment.paymentMethod AS method, payment.paymentType AS wentBy, payment.amount,
       ${isInShift("payment", "COALESCE(payment.createdAt, sale.salesDate)")} AS isNew, sale.status = 'void' AS isVoid,
       payment.shiftId IS '${OTHER_DRAWER}' AS isElsewhere
     FROM tr_salespayment AS payment JOIN tr_saleshead AS sale ON sale.salesNum = payment.salesNum
     WHERE sale.salesNum IN (
         SELECT salesNum FROM tr_salespayment AS refund
         WHERE paymentMethod = 'Refund'
           AND (shiftId = '${OTHER_DRAWER}' OR ${isInShift("refund", "createdAt")}))
       AND ${IN_DRAWER_OF_BRANCH}
     ORDER BY payment.rowid`,
    [...inShift(shift), ...inShift(shift), shift.branchId ?? ""],
  );
  let beside = 0;
  for (const salesNum of new Set(rows.map((row) => row.salesNum))) {
    const payments = rows.filter((row) => row.salesNum === salesNum);
    const isOwn = payments.some(({ amount }) => amount > 0);
    const paidElsewhere = isOwn ? 0 : sumCash(await listPayments(salesNum, getDb()));
    beside += countBeside(payments, paidElsewhere);
  }
  return beside;
}

/**
 * Of one sale. Each refund takes the cash that the ones before it have left, whichever till has given them.
 * `paidElsewhere` is the cash of a sale that came with a pull: no shift of this till has counted it.
 */
function countBeside(payments: readonly Payment[], paidElsewhere: number): number {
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
  // Nothing is left of a void sale, unless another till or a correction has a part in it.
  const isGone =
    isVoid && payments.every(({ isElsewhere, wentBy }) => !isElsewhere && wentBy === null);
  return isGone ? beside - left : beside;
}

const isRefund = ({ method }: Payment) => method === "Refund";

/** What came in. */
function sumCash(payments: readonly Pick<Payment, "method" | "amount">[]): number {
  return payments
    .filter(({ method, amount }) => isCash(method) && amount > 0)
    .reduce((sum, { amount }) => sum + readWhole(amount), 0);
}
