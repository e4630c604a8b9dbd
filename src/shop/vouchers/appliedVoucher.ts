/** A voucher or promotion that was put on a bill. */
export type AppliedVoucher = {
  code: string;
  /** What it takes off; for a percentage without a `rate`, the percent. */
  amount: number;
  /** "Ongkir" takes off the delivery fee; one with a "%" is a percentage. */
  kind?: string;
  /** Percent. */
  rate?: number | null;
  /** What it takes off at most. */
  maxAmount?: number | null;
  /** It holds for bills of this much, before their discounts. */
  minSpend?: number | null;
};

/** Whether it takes off the delivery fee, and nothing else. */
export function isOngkirVoucher({ code, kind }: Partial<AppliedVoucher>): boolean {
  return kind === "Ongkir" || code === "GRATISONGKIR";
}

/** The fields that a voucher needn't have, as far as it has them. */
export function voucherExtras(
  voucher?: Partial<AppliedVoucher> | null,
): Partial<Record<"rate" | "maxAmount" | "minSpend", number>> {
  const { rate, maxAmount, minSpend } = voucher ?? {};
  return {
    ...(typeof rate === "number" && { rate }),
    ...(typeof maxAmount === "number" && { maxAmount }),
    ...(minSpend && { minSpend }),
  };
}
