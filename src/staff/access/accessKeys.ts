/** The actions that an access rule can allow or deny, for a user or for a role. */
export const ACCESS_KEYS = [
  "order.void",
  "order.cancel",
  "sale.refund",
  "settings.edit",
  "petty.approve",
] as const;

export type AccessKey = (typeof ACCESS_KEYS)[number];

/**
 * The actions that are denied unless a rule allows them. All others are allowed unless a rule
 * denies them.
 */
export const SENSITIVE_KEYS: ReadonlySet<string> = new Set<AccessKey>([
  "order.void",
  "order.cancel",
  "sale.refund",
  "settings.edit",
]);

/** What each action is, in Indonesian only. */
export const ACCESS_KEY_DESCRIPTIONS: Readonly<Record<AccessKey, string>> = {
  "order.void": "Void item/pesanan di kasir (perlu Owner bila Staff di-deny)",
  "order.cancel": "Batalkan pesanan (perlu Owner bila Staff di-deny)",
  "sale.refund": "Refund penjualan (perlu Owner bila Staff di-deny)",
  "settings.edit": "Ubah pengaturan (khusus Owner)",
  "petty.approve": "Setujui petty cash/kasbon (Staff maupun Owner)",
};

/** Stands for every action in an access rule. */
export const ACCESS_WILDCARD = "*";

export function listAccessKeys(): AccessKey[] {
  return [...ACCESS_KEYS];
}
