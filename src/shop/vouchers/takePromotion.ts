import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { type AppliedVoucher, voucherExtras } from "./appliedVoucher";
import type { PromoItem } from "./promotionList";
import { validateVoucherCode } from "./voucherRoutes";

/** That a bill is too low for a code; the empty text when it isn't, or nobody knows the bill. */
export function tooLowText(code: string, minSpend: number, subtotal: number | undefined): string {
  if (subtotal === undefined || subtotal >= minSpend) return "";
  return fill(tr("promo_min_spend_warn"), { total: rp(subtotal), min: rp(minSpend), code });
}

/** What the bill gets, or why it gets nothing. */
export async function takePromotion(
  item: PromoItem,
  subtotal: number | undefined,
): Promise<AppliedVoucher | string> {
  const { code, tag: kind, minBelanja: minSpend } = item;
  const spend = subtotal ?? minSpend;
  const check = await validateVoucherCode(code, spend).catch(() => null);
  if (check && !check.ok) {
    return tooLowText(code, check.minSpend, subtotal) || fill(tr("vou_unknown"), { k: code });
  }
  const told = check?.amount ?? item.amount;
  // The merchant may tell no more than the bill comes to, and its guests may order more.
  const amount = told === spend ? Math.max(told, item.amount) : told;
  return { code, amount, kind, ...voucherExtras({ ...item, minSpend }) };
}
