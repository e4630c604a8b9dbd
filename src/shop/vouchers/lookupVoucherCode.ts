import type { AppliedVoucher } from "../sales/appliedVoucher";
import { findByCode, isRunning, worthOf } from "./localVoucherCheck";
import { rateOf, readPromotionTerms } from "./promotionTerms";

const KINDS: Readonly<Record<string, string>> = { ongkir: "Ongkir", percent: "Member" };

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
  const { type, value, cap, minSpend } = terms;
  const isPercent = type === "percent";
  const amount = isPercent ? cap : value;
  if (amount <= 0) return null;
  return {
    ...{ code, amount, kind: KINDS[type] ?? "Voucher" },
    ...(isPercent && { rate: rateOf(terms), maxAmount: cap }),
    ...(minSpend > 0 && { minSpend }),
  };
}
