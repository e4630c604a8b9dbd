/** The actions that not everybody may carry out. */
export const ACCESS_KEYS = [
  "order.void",
  "order.cancel",
  "sale.refund",
  "settings.edit",
  "petty.approve",
] as const;

export type AccessKey = (typeof ACCESS_KEYS)[number];

/** Denied unless a rule allows them. Any other key is allowed unless a rule denies it. */
export const SENSITIVE_KEYS: ReadonlySet<string> = new Set<AccessKey>([
  "order.void",
  "order.cancel",
  "sale.refund",
  "settings.edit",
]);

/** In Indonesian only. */
export const ACCESS_KEY_DESCRIPTIONS: Readonly<Record<AccessKey, string>> = {
  "order.void": "Void item/pesanan di kasir (perlu Owner bila Staff di-deny)",
  "order.cancel": "Batalkan pesanan (perlu Owner bila Staff di-deny)",
  "sale.refund": "Refund penjualan (perlu Owner bila Staff di-deny)",
  "settings.edit": "Ubah pengaturan (khusus Owner)",
  "petty.approve": "Setujui petty cash/kasbon (Staff maupun Owner)",
};

/** In a rule it stands for every key. */
export const ACCESS_WILDCARD = "*";

export function listAccessKeys(): AccessKey[] {
  return [...ACCESS_KEYS];
}
