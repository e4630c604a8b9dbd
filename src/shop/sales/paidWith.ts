/** By which methods sales were paid, for whoever adds them up. */

import { query } from "../../base/db/database";
import { lessRefunds, type PaidWith } from "./backendMethod";
import { normalizeMethod } from "./saleNames";

/** `wentBy`: how money went back, where the sale was corrected since. */
type StoredPayment = PaidWith & { wentBy: string | null };

/** The payments of each sale, the oldest first. */
export async function loadPayments(
  salesNums: readonly unknown[],
): Promise<ReadonlyMap<string, StoredPayment[]>> {
  const rows = await query<StoredPayment & { salesNum: string }>(
    `SELECT salesNum, COALESCE(paymentMethod, '') AS method, COALESCE(amount, 0) AS amount,
       iif(paymentMethod = 'Refund', paymentType, NULL) AS wentBy
     FROM tr_salespayment WHERE salesNum IN (SELECT value FROM json_each(?))
     ORDER BY createdAt, rowid`,
    [JSON.stringify(salesNums)],
  );
  const payments = new Map<string, StoredPayment[]>();
  for (const { salesNum, ...payment } of rows) {
    const known = payments.get(salesNum);
    if (known) known.push(payment);
    else payments.set(salesNum, [payment]);
  }
  return payments;
}

/** Each method once, with what it has paid in the end: less what was given back later. */
export function sumByMethod(payments: readonly PaidWith[]): PaidWith[] {
  const sums = new Map<string, number>();
  for (const { method, amount } of lessRefunds(payments)) {
    const name = normalizeMethod(method.trim());
    sums.set(name, (sums.get(name) ?? 0) + amount);
  }
  return [...sums].map(([method, amount]) => ({ method, amount }));
}
