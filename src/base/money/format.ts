import { roundHalfUp } from "../rounding";
import { getCachedCurrency } from "./currency";

/** Formats an amount in the branch's currency: "Rp 150.001" or "A$150,000.50". */
export function rp(amount: number): string {
  return getCachedCurrency().code === "AUD" ? dollars(amount) : rupiah(amount);
}

/** Formats an amount in whole units, with dots and without a symbol: "150.001". */
export function rpNum(amount: number): string {
  return groupDigits(String(roundHalfUp(amount)), ".");
}

/** Formats an amount in whole units, with commas and without a symbol: "150,001". */
export function audNum(amount: number): string {
  return groupDigits(String(roundHalfUp(amount)), ",");
}

/** Formats an amount in whole units, with the branch's separators and without a symbol. */
export function numGrouping(amount: number): string {
  return getCachedCurrency().code === "AUD" ? audNum(amount) : rpNum(amount);
}

let hasWarnedOfCode = false;

/**
 * Formats an amount: in dollars for the code AUD, in rupiah for any other code. Without a code, the
 * branch's currency is used.
 */
export function formatCurrency(amount: number, code?: string | null): string {
  const wanted = (code ?? "").trim().toUpperCase();
  if (wanted === "AUD") return dollars(amount);
  if (wanted === "") return rp(amount);
  if (wanted !== "IDR" && !hasWarnedOfCode) {
    hasWarnedOfCode = true;
    console.warn(`[currency] unknown code "${code}", fallback IDR`);
  }
  return rupiah(amount);
}

function rupiah(amount: number): string {
  return `Rp ${rpNum(amount)}`;
}

function dollars(amount: number): string {
  const value = Number.isFinite(amount) ? amount : 0;
  return `${value < 0 ? "-" : ""}A$${groupDigits(Math.abs(value).toFixed(2), ",")}`;
}

/**
 * Separates the digits before the decimal point into groups of three. "NaN" and "Infinity" stay as
 * they are.
 */
function groupDigits(text: string, separator: string): string {
  const [whole = "", decimals] = text.split(".");
  const grouped = whole.replace(/\d(?=(\d{3})+$)/g, (digit) => digit + separator);
  return decimals === undefined ? grouped : `${grouped}.${decimals}`;
}
