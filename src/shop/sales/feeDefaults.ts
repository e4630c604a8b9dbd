/** The tax rate in percent if the merchant has set none. */
export const TAX_DEFAULT = 11;

/** The fees if the merchant has set none. The rates are fractions: 0.05 is 5 %. */
export const FEE_DEFAULTS = {
  serviceRate: 0.05,
  platformFeeRate: 0.05,
  roundStep: 100,
  ongkirByMode: { "DINE IN": 0, "TAKE AWAY": 0, GOFOOD: 0, GRABFOOD: 0, SHOPEEFOOD: 0 },
} as const;
