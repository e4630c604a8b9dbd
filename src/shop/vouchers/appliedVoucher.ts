/** A voucher or promotion on a bill. */
export type AppliedVoucher = {
  code: string;
  /**
   * The amount of money that it takes off. For a percentage, `rate` counts instead; without a
   * `rate`, this is the percentage.
   */
  amount: number;
  /**
   * The kind of voucher, as bills name it, for example "Ongkir" if it takes off the delivery fee. A
   * "%" in it marks a percentage.
   */
  kind?: string;
  /** In percent. */
  rate?: number | null;
  /** The most that it takes off. */
  maxAmount?: number | null;
  /** The least that the dishes must cost, before discounts. */
  minSpend?: number | null;
};

/** Whether a voucher lowers the delivery fee, and nothing else. */
export function isOngkirVoucher({ code, kind }: Partial<AppliedVoucher>): boolean {
  return kind === "Ongkir" || code === "GRATISONGKIR";
}

/** The percentage and the limits of a voucher, without those that aren't set. */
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
