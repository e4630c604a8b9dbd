import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { type AppliedVoucher, voucherExtras } from "./appliedVoucher";
import type { PromoItem } from "./promotionList";
import { validateVoucherCode } from "./voucherRoutes";

/**
 * The message that a bill is too low for a code. Empty if the bill is high enough, or if its
 * `subtotal` isn't known.
 */
export function tooLowText(code: string, minSpend: number, subtotal: number | undefined): string {
  if (subtotal === undefined || subtotal >= minSpend) return "";
  return fillPlaceholders(tr("promo_min_spend_warn"), {
    total: rp(subtotal),
    min: rp(minSpend),
    code,
  });
}

/**
 * Checks a listed voucher or promotion for a bill. Returns the voucher to put on the bill, or a
 * message if the code can't be used.
 */
export async function checkPromotionForBill(
  item: PromoItem,
  subtotal: number | undefined,
): Promise<AppliedVoucher | string> {
  const { code, tag: kind, minBelanja: minSpend } = item;
  const spend = subtotal ?? minSpend;
  const check = await validateVoucherCode(code, spend).catch(() => null);
  if (check && !check.ok) {
    return (
      tooLowText(code, check.minSpend, subtotal) || fillPlaceholders(tr("vou_unknown"), { k: code })
    );
  }
  const checkedAmount = check?.amount ?? item.amount;
  // The backend may limit the amount to what the bill costs now. In that case the promotion's full
  // amount is used, because the guests may order more.
  const amount = checkedAmount === spend ? Math.max(checkedAmount, item.amount) : checkedAmount;
  return { code, amount, kind, ...voucherExtras({ ...item, minSpend }) };
}
