import type { PaidInParts } from "../orders/params";
import { sumByMethod } from "../sales/paidWith";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { listBack } from "../voids/waysBack";

/** The payments and the refunds of a sale, each by payment method. */
export type PaidAndBack = { paidWith: PaidInParts; refunds: PaidInParts };

/** Returns null if nothing was refunded, or if the sale isn't stored on this device. */
export async function loadPaidAndBack(salesNum: string): Promise<PaidAndBack | null> {
  const sale = await loadSaleToVoid(salesNum).catch(() => null);
  if (!sale) return null;
  const refunds = listBack(sale);
  const paid = sale.tenders.filter(({ amount }) => amount > 0);
  return refunds.length > 0 ? { paidWith: sumByMethod(paid), refunds } : null;
}
