/** The names under which payment methods and sales modes are stored and sent. */

import { normalForm } from "../../session/merchantType";
import { WALLETS } from "./wallets";

const METHOD_NAMES = new Map<string, string>([
  ["cash", "Tunai"],
  ["debit", "Debit"],
  ["kredit", "Kredit"],
  ...WALLETS.map(({ id, name }) => [id, name] as const),
  ["transfer", "Transfer"],
  ["deposit", "Deposit"],
  ["compliment", "Kompliment"],
  ["nonsales", "Non-Penjualan"],
  ["pluxee", "Pluxee"],
  ["ultra", "Ultra"],
  ["voucher", "Voucher"],
]);

/** A label that has no name of its own, such as "EDC BCA", stays as it is. */
export function normalizeMethod(label: string): string {
  const key = label.toLowerCase().replace(/[^a-z]/g, "");
  const name = METHOD_NAMES.get(key);
  if (name) return name;
  if (key.startsWith("debit")) return "Debit";
  return key.startsWith("kredit") ? "Kredit" : label;
}

/** "Take Away" becomes "TAKEAWAY", "GoFood" "GOFOOD"; without a label the guests eat here. */
export function normalizeSalesMode(label?: string | null): string {
  const mode = normalForm(label);
  if (mode === "" || mode.includes("DINE")) return "DINE_IN";
  if (/TAKE|BAWA|BUNGKUS|TA\b/.test(mode)) return "TAKEAWAY";
  if (/DELIVER|ANTAR|KURIR|OJEK|DEL\b/.test(mode)) return "DELIVERY";
  return /GOFOOD|GRABFOOD|SHOPEEFOOD|ONLINE|QEL/.test(mode) ? mode.replace(/_ORDER$/, "") : mode;
}

/** The cashier's word for the mode of a saved bill or a sale, which is stored as the same mode again. */
export function cashierMode(mode: string): string {
  const name = normalizeSalesMode(mode);
  return name === "TAKEAWAY" ? "TAKE AWAY" : name.replaceAll("_", " ");
}

/** Whether orders of this mode come through a platform that takes a fee. */
export function isMarketplaceMode(mode?: string | null): boolean {
  return /GOFOOD|GRAB|SHOPEE|QEL/.test((mode ?? "").toUpperCase());
}
