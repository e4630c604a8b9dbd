import { IN_DRAWER_OF_BRANCH } from "../../base/db/branchRows";
import { getDb } from "../../base/db/database";
import { readWhole } from "../../base/reading";
import { inShift, isInShift, type Shift } from "../drawer/shiftLog";
import { isCash } from "../sales/isCash";
import { listPayments, OTHER_DRAWER } from "../sales/salePayments";

/** A method of a sale, in the shift or before it. */
type Tenders = {
  salesNum: string;
  method: string | null;
  /** By what a refund went, where the sale was corrected since. */
  wentBy: string | null;
  amount: number;
  isNew: 0 | 1;
  isVoid: 0 | 1;
  /** Another till has given it back, out of its own drawer. */
  isElsewhere: 0 | 1;
};

/**
 * What the drawer holds beside the cash tenders of a shift, usually less than nothing: the money of a sale may
 * be given back in a later shift than its own, and nothing is left of a void one unless another till has given
 * its money back.
 */
export async function loadRefundedCash(shift: Shift): Promise<number> {
  const rows = await getDb().query<Tenders>(
    `SELECT sale.salesNum, payment.paymentMethod AS method, payment.paymentType AS wentBy,
       SUM(payment.amount) AS amount,
       ${isInShift("payment", "COALESCE(payment.createdAt, sale.salesDate)")} AS isNew, sale.status = 'void' AS isVoid,
       payment.shiftId IS '${OTHER_DRAWER}' AS isElsewhere
     FROM tr_salespayment AS payment JOIN tr_saleshead AS sale ON sale.salesNum = payment.salesNum
     WHERE sale.salesNum IN (
         SELECT salesNum FROM tr_salespayment AS refund
         WHERE paymentMethod = 'Refund'
           AND (shiftId = '${OTHER_DRAWER}' OR ${isInShift("refund", "createdAt")}))
       AND ${IN_DRAWER_OF_BRANCH}
     GROUP BY sale.salesNum, payment.paymentMethod, wentBy, isNew, isElsewhere`,
    [...inShift(shift), ...inShift(shift), shift.branchId ?? ""],
  );
  const sum = (tenders: readonly Tenders[]) =>
    tenders.reduce((total, { amount }) => total + readWhole(amount), 0);
  const held = (tenders: readonly Tenders[]) =>
    Math.max(0, sum(tenders.filter(({ method }) => isCash(method) || method === "Refund")));
  let beside = 0;
  for (const sale of new Set(rows.map(({ salesNum }) => salesNum))) {
    const all = rows.filter(({ salesNum }) => salesNum === sale);
    const own = all.filter(({ isElsewhere }) => !isElsewhere);
    const fixed = own.filter(({ wentBy }) => wentBy !== null);
    const tenders = own.filter(({ wentBy }) => wentBy === null);
    if (!tenders.some(({ amount }) => amount > 0)) tenders.push(...(await listPaidElsewhere(sale)));
    const isVoid = all.some((each) => each.isVoid);
    const before = held(tenders.filter(({ isNew }) => !isNew));
    const counted = sum(tenders.filter(({ isNew, method }) => isNew && isCash(method)));
    const isGone = isVoid && fixed.length === 0 && !all.some(({ isElsewhere }) => isElsewhere);
    beside += sum(fixed.filter(({ isNew, wentBy }) => isNew && isCash(wentBy)));
    beside += (isGone ? 0 : held(tenders)) - before - (isVoid ? 0 : counted);
  }
  return beside;
}

/** Of a sale that came with a pull: no shift of this till has counted what it was paid with. */
async function listPaidElsewhere(salesNum: string): Promise<Tenders[]> {
  const payments = await listPayments(salesNum, getDb());
  return payments
    .filter(({ amount }) => amount > 0)
    .map((payment) => ({
      ...payment,
      salesNum,
      wentBy: null,
      isNew: 0,
      isVoid: 0,
      isElsewhere: 0,
    }));
}
