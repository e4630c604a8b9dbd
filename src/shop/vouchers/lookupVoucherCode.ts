import type { AppliedVoucher } from "./appliedVoucher";
import { findByCode, isRunning, worthOf } from "./localVoucherCheck";
import { kindOf, rateOf, readPromotionTerms, worthOfPromotion } from "./promotionTerms";

/**
 * What a typed or scanned code puts on a bill, as far as this device knows; null for a code of no use.
 * Whether the bill is large enough is told by its totals. Rejects when the device can't look.
 */
export async function lookupVoucherCode(typed: string): Promise<AppliedVoucher | null> {
  const code = typed.trim().toUpperCase();
  const { voucher, promotion } = await findByCode(code);
  if (voucher) {
    const amount = worthOf(voucher);
    return amount > 0 ? { code, amount } : null;
  }
  if (!promotion || !isRunning(promotion)) return null;
  const terms = readPromotionTerms(promotion);
  const { type, cap, minSpend } = terms;
  const amount = worthOfPromotion(terms);
  if (amount <= 0) return null;
  return {
    code,
    amount,
    kind: kindOf(terms),
    ...(type === "percent" && { rate: rateOf(terms), maxAmount: cap }),
    ...(minSpend > 0 && { minSpend }),
  };
}
