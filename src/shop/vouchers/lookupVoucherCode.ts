import type { AppliedVoucher } from "./appliedVoucher";
import { findByCode, isRunning, worthOf } from "./localVoucherCheck";
import { kindOf, rateOf, readPromotionTerms, worthOfPromotion } from "./promotionTerms";

/**
 * Finds the voucher or promotion for a typed or scanned code on this device. Returns null if the
 * code can't be used. Doesn't check whether the bill is high enough: the calculation of its total
 * does that. Rejects if the database can't be read.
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
