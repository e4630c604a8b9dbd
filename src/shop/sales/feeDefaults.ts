/**
 * The tax rate in percent if the merchant has set none. `defaultTaxRate` returns another one for
 * AUD.
 */
export const TAX_DEFAULT = 11;

/**
 * The fees and the rounding step if the merchant has set none. The merchant can't set the platform
 * fee. `defaultRoundStep` returns another step for AUD. The rates are fractions: 0.05 is 5 %.
 */
export const FEE_DEFAULTS = {
  serviceRate: 0.05,
  platformFeeRate: 0.05,
  roundStep: 100,
  ongkirByMode: { "DINE IN": 0, "TAKE AWAY": 0, GOFOOD: 0, GRABFOOD: 0, SHOPEEFOOD: 0 },
} as const;
