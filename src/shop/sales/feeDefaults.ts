/** Percent. */
export const TAX_DEFAULT = 11;

/** What holds where the merchant has set nothing. The rates are fractions. */
export const FEE_DEFAULTS = {
  serviceRate: 0.05,
  platformFeeRate: 0.05,
  roundStep: 100,
  ongkirByMode: { "DINE IN": 0, "TAKE AWAY": 0, GOFOOD: 0, GRABFOOD: 0, SHOPEEFOOD: 0 },
} as const;
