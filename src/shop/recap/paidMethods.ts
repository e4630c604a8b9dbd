import { tr } from "../../base/i18n/lookup";
import { loadPayments, sumByMethod } from "../sales/paidWith";
import { normalizeMethod } from "../sales/saleNames";
import { add, type Counted, listOf } from "./counted";

type PaidSale = { salesNum: string; grandTotal: number | null; paymentMethod: string | null };

/**
 * How paid sales were paid. Pulled sales have no payments here, at most what was given back of them. They
 * count whole by their own method, which the backend may name in its own way.
 */
export async function loadPaidMethods(sales: readonly PaidSale[]): Promise<Counted[]> {
  const payments = await loadPayments(sales.map(({ salesNum }) => salesNum));
  const groups = new Map<string, Counted>();
  for (const { salesNum, grandTotal, paymentMethod } of sales) {
    const all = payments.get(salesNum) ?? [];
    const paid = sumByMethod(all.filter(({ wentBy }) => !wentBy));
    // Its total lacks what went back, which is counted below by its own method.
    const back = all.reduce((sum, { wentBy, amount }) => sum - (wentBy ? amount : 0), 0);
    const whole = { method: paymentMethod ?? "", amount: (grandTotal ?? 0) + back };
    for (const { method, amount } of paid.length > 0 ? paid : sumByMethod([whole])) {
      add(groups, method || tr("sync_kind_other"), 1, amount);
    }
    for (const { wentBy, amount } of all) {
      if (wentBy) add(groups, normalizeMethod(wentBy), 0, amount);
    }
  }
  return listOf(groups);
}
