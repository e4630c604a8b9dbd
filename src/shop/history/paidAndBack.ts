import type { PaidInParts } from "../orders/params";
import { sumByMethod } from "../sales/paidWith";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { listBack } from "../voids/waysBack";

/** Each way in which a sale was paid, and each in which money has gone back since. */
export type PaidAndBack = { paidWith: PaidInParts; refunds: PaidInParts };

/** null while all of it stands as it was paid; also where the device hasn't the sale. */
export async function loadPaidAndBack(salesNum: string): Promise<PaidAndBack | null> {
  const sale = await loadSaleToVoid(salesNum).catch(() => null);
  if (!sale) return null;
  const refunds = listBack(sale);
  const paid = sale.tenders.filter(({ amount }) => amount > 0);
  return refunds.length > 0 ? { paidWith: sumByMethod(paid), refunds } : null;
}
