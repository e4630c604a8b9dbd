import { type JsonRecord, readCount, readText, readWhole } from "../../base/reading";

/** What a promotion takes off a bill. Amounts are whole, and 0 or more. */
type PromotionTerms = {
  /** `percent`, `ongkir` (off the delivery fee), or `nominal` like every other word. */
  type: string;
  /** An amount, or a percentage. */
  value: number;
  /** The most that a percentage takes off. */
  cap: number;
  /** What the guest must have ordered for. */
  minSpend: number;
};

/** Without a cap, the value itself stands for it, also where that is a percentage. */
export function readPromotionTerms(row: JsonRecord): PromotionTerms {
  const { promoType, value, maxAmount, minSpend } = row;
  return {
    type: readText(promoType).toLowerCase() || "nominal",
    value: readCount(value),
    cap: readCount(maxAmount ?? value),
    minSpend: readCount(minSpend),
  };
}

/** The percentage; more than everything can't be taken off. */
export function rateOf({ value }: PromotionTerms): number {
  return Math.min(100, value);
}

const KINDS: Readonly<Record<string, string>> = { ongkir: "Ongkir", percent: "Member" };

/** What a bill calls it. */
export function kindOf({ type }: PromotionTerms): string {
  return KINDS[type] ?? "Voucher";
}

/** What it takes off at most, whatever the bill. */
export function worthOfPromotion({ type, value, cap }: PromotionTerms): number {
  return type === "percent" ? cap : value;
}

/** What it takes off a bill that has reached the minimum. */
export function discountOf(terms: PromotionTerms, grandTotal: number): number {
  if (terms.type !== "percent") return terms.value;
  return Math.min(readWhole((readWhole(grandTotal) * rateOf(terms)) / 100), terms.cap);
}
