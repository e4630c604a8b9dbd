export const BACKEND_METHODS = [
  "CASH_ON_COUNTER",
  "CARD_ON_COUNTER",
  "QRIS",
  "SPLIT",
  "COMPLIMENT",
] as const;

export type BackendMethod = (typeof BACKEND_METHODS)[number];

const CASH = /cash|(?<!non)tunai/;

/**
 * What the merchant's backend calls a payment method of this device; null when it has no name for it,
 * as for a member's deposit. Such a payment isn't settled there.
 */
export function mapPayMethodToBe(label: string): BackendMethod | null {
  const name = label.toLowerCase().replace(/[^a-z]/g, "");
  if (CASH.test(name)) return "CASH_ON_COUNTER";
  if (/qris|ovo|gopay|dana|shopee|wallet|online/.test(name)) return "QRIS";
  if (/edc|card|debit|kredit|nontunai|kartu/.test(name)) return "CARD_ON_COUNTER";
  if (/split|bagi|gabung/.test(name)) return "SPLIT";
  return /comp|gratis|kompli/.test(name) ? "COMPLIMENT" : null;
}
