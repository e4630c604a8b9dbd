import { readCount, readWhole } from "../../base/reading";
import type { SaleInput } from "./saleInput";

type Discounts = Pick<
  SaleInput,
  "voucherCode" | "voucherAmount" | "discountTotal" | "items" | "ongkirCut"
>;

/**
 * What the voucher on the bill takes off the dishes: `voucherAmount` if it is known, else all
 * discounts minus those of the lines.
 */
export function voucherAmountOf(sale: Discounts): number {
  const { voucherAmount, discountTotal = 0, items = [] } = sale;
  const lineDiscounts = items.reduce((sum, { discount }) => sum + readWhole(discount), 0);
  return readCount(voucherAmount ?? discountTotal - lineDiscounts);
}

/**
 * The code of the voucher on the bill. Empty if the voucher took nothing off, for example because
 * the bill was too low. Send the backend only this code: it counts each code that it gets as used.
 */
export function usedVoucherCode(sale: Discounts): string {
  const isUsed = voucherAmountOf(sale) > 0 || readCount(sale.ongkirCut) > 0;
  return isUsed ? (sale.voucherCode ?? "") : "";
}
