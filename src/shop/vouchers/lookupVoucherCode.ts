import type { AppliedVoucher } from "./appliedVoucher";
import { findVoucherOrPromotion, isPromotionRunning, voucherWorth } from "./localVoucherCheck";
import {
  maxDiscountOfPromotion,
  promotionKind,
  promotionRate,
  readPromotionTerms,
} from "./promotionTerms";

/**
 * Finds the voucher or promotion for a typed or scanned code on this device. Returns null if the
 * code can't be used. Doesn't check whether the bill is high enough: the calculation of its total
 * does that. Rejects if the database can't be read.
 */
export async function lookupVoucherCode(typed: string): Promise<AppliedVoucher | null> {
  const code = typed.trim().toUpperCase();
  const { voucher, promotion } = await findVoucherOrPromotion(code);
  if (voucher) {
    const amount = voucherWorth(voucher);
    return amount > 0 ? { code, amount } : null;
  }
  if (!promotion || !isPromotionRunning(promotion)) return null;
  const terms = readPromotionTerms(promotion);
  const { type, cap, minSpend } = terms;
  const amount = maxDiscountOfPromotion(terms);
  if (amount <= 0) return null;
  return {
    code,
    amount,
    kind: promotionKind(terms),
    ...(type === "percent" && { rate: promotionRate(terms), maxAmount: cap }),
    ...(minSpend > 0 && { minSpend }),
  };
}
