import { tr } from "../../base/i18n/lookup";
import { loadPayments, sumByMethod } from "../sales/paidWith";
import { normalizeMethod } from "../sales/saleNames";
import { addToRow, type RecapRow, sortRows } from "./recapRows";

type PaidSale = { salesNum: string; grandTotal: number | null; paymentMethod: string | null };

/**
 * Adds up paid sales by payment method. A pulled sale has no payments on this device, at most
 * refunds. So its whole total counts for the method that the backend has sent.
 */
export async function loadSalesByMethod(sales: readonly PaidSale[]): Promise<RecapRow[]> {
  const payments = await loadPayments(sales.map(({ salesNum }) => salesNum));
  const groups = new Map<string, RecapRow>();
  for (const { salesNum, grandTotal, paymentMethod } of sales) {
    const all = payments.get(salesNum) ?? [];
    const paid = sumByMethod(all.filter(({ wentBy }) => !wentBy));
    // The sale's total is already reduced by the refunds. They are added again here, because they
    // are subtracted below, each from its own method.
    const refunded = all.reduce((sum, { wentBy, amount }) => sum - (wentBy ? amount : 0), 0);
    const whole = { method: paymentMethod ?? "", amount: (grandTotal ?? 0) + refunded };
    for (const { method, amount } of paid.length > 0 ? paid : sumByMethod([whole])) {
      addToRow(groups, method || tr("sync_kind_other"), 1, amount);
    }
    for (const { wentBy, amount } of all) {
      if (wentBy) addToRow(groups, normalizeMethod(wentBy), 0, amount);
    }
  }
  return sortRows(groups);
}
