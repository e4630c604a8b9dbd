import { type JsonRecord, readCount, readText, readWhole } from "../../base/reading";

/** The terms of a promotion. Amounts are whole and never negative. */
type PromotionTerms = {
  /**
   * `percent`, or `ongkir` for the delivery fee. Any other word stands for a fixed amount, like
   * `nominal`.
   */
  type: string;
  /** An amount of money, or a percentage. */
  value: number;
  /** The most that a percentage takes off. */
  cap: number;
  /** The total that the bill must reach. */
  minSpend: number;
};

/**
 * Reads the terms of a promotion from a row. If the row has no maximum, `value` is used as the
 * maximum, even if it is a percentage.
 */
export function readPromotionTerms(row: JsonRecord): PromotionTerms {
  const { promoType, value, maxAmount, minSpend } = row;
  return {
    type: readText(promoType).toLowerCase() || "nominal",
    value: readCount(value),
    cap: readCount(maxAmount ?? value),
    minSpend: readCount(minSpend),
  };
}

/** The percentage of a promotion, 100 at most. */
export function promotionRate({ value }: PromotionTerms): number {
  return Math.min(100, value);
}

const KINDS: Readonly<Record<string, string>> = { ongkir: "Ongkir", percent: "Member" };

/** How bills name this kind of promotion. */
export function promotionKind({ type }: PromotionTerms): string {
  return KINDS[type] ?? "Voucher";
}

/** The most that a promotion can take off, whatever the bill. */
export function maxDiscountOfPromotion({ type, value, cap }: PromotionTerms): number {
  return type === "percent" ? cap : value;
}

/**
 * What a promotion takes off a bill with this total. Doesn't check `minSpend`. A fixed amount may
 * be more than the total.
 */
export function promotionDiscount(terms: PromotionTerms, grandTotal: number): number {
  if (terms.type !== "percent") return terms.value;
  return Math.min(readWhole((readWhole(grandTotal) * promotionRate(terms)) / 100), terms.cap);
}
