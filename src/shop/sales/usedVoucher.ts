import { readCount, readWhole } from "../../base/reading";
import type { SaleInput } from "./saleInput";

type Discounts = Pick<
  SaleInput,
  "voucherCode" | "voucherAmount" | "discountTotal" | "items" | "ongkirCut"
>;

/** What the bill's own code has taken off the dishes: all that their own discounts haven't. */
export function voucherAmountOf(sale: Discounts): number {
  const { voucherAmount, discountTotal = 0, items = [] } = sale;
  const onLines = items.reduce((sum, { discount }) => sum + readWhole(discount), 0);
  return readCount(voucherAmount ?? discountTotal - onLines);
}

/**
 * The bill's own code, or the empty text when the bill was too low for it. The backend counts each code that
 * it is told of as used.
 */
export function usedVoucherCode(sale: Discounts): string {
  const isUsed = voucherAmountOf(sale) > 0 || readCount(sale.ongkirCut) > 0;
  return isUsed ? (sale.voucherCode ?? "") : "";
}
