import { query } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { lessRefunds, type PaidWith } from "../payment/backendMethod";
import { normalizeMethod } from "../sales/saleNames";
import { add, type Counted, listOf } from "./counted";

type PaidSale = { salesNum: string; grandTotal: number | null; paymentMethod: string | null };

/**
 * How paid sales were paid. Each counts for all methods by which it was, with what they have paid of it: less
 * what was given back later. Pulled sales have no payments here, and count whole by their own method, which
 * the backend may name in its own way.
 */
export async function loadPaidMethods(sales: readonly PaidSale[]): Promise<Counted[]> {
  const payments = await query<PaidWith & { salesNum: string }>(
    `SELECT salesNum, COALESCE(paymentMethod, '') AS method, COALESCE(amount, 0) AS amount
     FROM tr_salespayment WHERE salesNum IN (SELECT value FROM json_each(?))
     ORDER BY createdAt, rowid`,
    [JSON.stringify(sales.map(({ salesNum }) => salesNum))],
  );
  const paymentsOf = new Map<string, PaidWith[]>();
  for (const { salesNum, ...payment } of payments) {
    paymentsOf.set(salesNum, [...(paymentsOf.get(salesNum) ?? []), payment]);
  }
  const groups = new Map<string, Counted>();
  for (const { salesNum, grandTotal, paymentMethod } of sales) {
    const whole = [{ method: paymentMethod ?? "", amount: grandTotal ?? 0 }];
    const ofSale = new Map<string, number>();
    for (const { method, amount } of lessRefunds(paymentsOf.get(salesNum) ?? whole)) {
      const name = normalizeMethod(method.trim()) || tr("sync_kind_other");
      ofSale.set(name, (ofSale.get(name) ?? 0) + amount);
    }
    for (const [name, amount] of ofSale) add(groups, name, 1, amount);
  }
  return listOf(groups);
}
