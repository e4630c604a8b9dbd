/** Reads the payments of sales and adds them up by method. */

import { query } from "../../base/db/database";
import { type MethodAmount, subtractRefunds } from "./backendMethod";
import { normalizeMethod } from "./saleNames";

/**
 * `wentBy`: the method by which a refund was paid out, if the sale's payment method was corrected
 * after that refund; else null.
 */
type StoredPayment = MethodAmount & { wentBy: string | null };

/**
 * Loads the stored payments and refunds of several sales, by sales number, the oldest first. For
 * sales that were pulled from the backend, only refunds are stored.
 */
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
    const paymentsOfSale = payments.get(salesNum);
    if (paymentsOfSale) paymentsOfSale.push(payment);
    else payments.set(salesNum, [payment]);
  }
  return payments;
}

/** What was paid by each method, less refunds. */
export function sumByMethod(payments: readonly MethodAmount[]): MethodAmount[] {
  const sums = new Map<string, number>();
  for (const { method, amount } of subtractRefunds(payments)) {
    const name = normalizeMethod(method.trim());
    sums.set(name, (sums.get(name) ?? 0) + amount);
  }
  return [...sums].map(([method, amount]) => ({ method, amount }));
}
