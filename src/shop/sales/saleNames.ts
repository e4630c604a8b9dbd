/** The names of payment methods and sales modes in the sales that this device stores. */

import { toComparableText } from "../../session/merchantType";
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

/**
 * The name that this device stores as a sale's payment method: "CASH" becomes "Tunai". Returns a
 * label unchanged if there is no such name for it, as for "EDC BCA". Sales from the backend, and
 * the single payments in `tr_salespayment`, may have other names, such as "cash".
 */
export function normalizeMethod(label: string): string {
  const key = label.toLowerCase().replace(/[^a-z]/g, "");
  const name = METHOD_NAMES.get(key);
  if (name) return name;
  if (key.startsWith("debit")) return "Debit";
  return key.startsWith("kredit") ? "Kredit" : label;
}

/**
 * The stored name of a sales mode: "Take Away" becomes "TAKEAWAY", "GoFood" becomes "GOFOOD".
 * Without a label, the guests eat in ("DINE_IN").
 */
export function normalizeSalesMode(label?: string | null): string {
  const mode = toComparableText(label);
  if (mode === "" || mode.includes("DINE")) return "DINE_IN";
  if (/TAKE|BAWA|BUNGKUS|TA\b/.test(mode)) return "TAKEAWAY";
  if (/DELIVER|ANTAR|KURIR|OJEK|DEL\b/.test(mode)) return "DELIVERY";
  return /GOFOOD|GRABFOOD|SHOPEEFOOD|ONLINE|QEL/.test(mode) ? mode.replace(/_ORDER$/, "") : mode;
}

/**
 * The name of a stored sales mode on the cashier screen. `normalizeSalesMode` turns it back into
 * the same stored mode.
 */
export function toCashierMode(mode: string): string {
  const name = normalizeSalesMode(mode);
  return name === "TAKEAWAY" ? "TAKE AWAY" : name.replaceAll("_", " ");
}

/** Whether orders of this mode come through a delivery platform that takes a fee. */
export function isMarketplaceMode(mode?: string | null): boolean {
  return /GOFOOD|GRAB|SHOPEE|QEL/.test((mode ?? "").toUpperCase());
}
