import { roundHalfUp } from "../rounding";
import { getCachedCurrency } from "./currency";

/** An amount as the branch writes it: "Rp 150.001" or "A$150,000.50". */
export function rp(amount: number): string {
  return getCachedCurrency().code === "AUD" ? dollars(amount) : rupiah(amount);
}

/** Whole units with dots between the groups, without a symbol. */
export function rpNum(amount: number): string {
  return groupDigits(String(roundHalfUp(amount)), ".");
}

/** Whole units with commas between the groups, without a symbol. */
export function audNum(amount: number): string {
  return groupDigits(String(roundHalfUp(amount)), ",");
}

/** Whole units, grouped as the branch does it, without a symbol. */
export function numGrouping(amount: number): string {
  return getCachedCurrency().code === "AUD" ? audNum(amount) : rpNum(amount);
}

let warnedOfCode = false;

/** An amount in a given currency; without a code, in that of the branch. */
export function formatCurrency(amount: number, code?: string | null): string {
  const wanted = (code ?? "").trim().toUpperCase();
  if (wanted === "AUD") return dollars(amount);
  if (wanted === "") return rp(amount);
  if (wanted !== "IDR" && !warnedOfCode) {
    warnedOfCode = true;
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

/** Separates the digits before the decimal point in threes; "NaN" and "Infinity" stay as they are. */
function groupDigits(text: string, separator: string): string {
  const [whole = "", decimals] = text.split(".");
  const grouped = whole.replace(/\d(?=(\d{3})+$)/g, (digit) => digit + separator);
  return decimals === undefined ? grouped : `${grouped}.${decimals}`;
}
