import type { PaymentParts } from "../orders/params";
import { sumByMethod } from "../sales/paidWith";
import { listRefunds } from "../voids/refunds";
import { loadSaleToVoid } from "../voids/saleToVoid";

/**
 * The payments and the refunds of a sale, each by payment method. `refunds` also has payments by
 * voucher that weren't refunded (`isKept`).
 */
export type PaymentsAndRefunds = { paidWith: PaymentParts; refunds: PaymentParts };

/**
 * Loads the payments and refunds of a sale. Returns null if there are no refunds, or if the sale
 * isn't stored on this device or can't be read.
 */
export async function loadPaymentsAndRefunds(salesNum: string): Promise<PaymentsAndRefunds | null> {
  const sale = await loadSaleToVoid(salesNum).catch(() => null);
  if (!sale) return null;
  const refunds = listRefunds(sale);
  const paid = sale.tenders.filter(({ amount }) => amount > 0);
  return refunds.length > 0 ? { paidWith: sumByMethod(paid), refunds } : null;
}
