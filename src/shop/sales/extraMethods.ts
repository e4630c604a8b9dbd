import type { TextKey } from "../../base/i18n/lookup";

/** The payment methods that the pay screen lists under "Other Methods", in this sequence. */
export const EXTRA_METHODS = [
  { id: "transfer", labelKey: "xp_m_transfer", descKey: "xp_m_transfer_d", needsAuth: false },
  { id: "deposit", labelKey: "xp_m_deposit", descKey: "xp_m_deposit_d", needsAuth: false },
  { id: "compliment", labelKey: "xp_m_compliment", descKey: "xp_m_compliment_d", needsAuth: true },
  { id: "nonsales", labelKey: "xp_m_nonsales", descKey: "xp_m_nonsales_d", needsAuth: true },
] as const;

/**
 * A method that the pay screen lists under "Other Methods". With `needsAuth`, a supervisor must
 * approve the payment.
 */
export type ExtraMethod = (typeof EXTRA_METHODS)[number];

type Translate = (key: TextKey) => string;

export const xmLabel = (method: ExtraMethod, t: Translate) => t(method.labelKey);
export const xmDesc = (method: ExtraMethod, t: Translate) => t(method.descKey);
