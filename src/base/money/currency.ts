import { readText } from "../reading";

export type BranchCurrency = { code: "IDR" | "AUD"; locale: string };

export const CURRENCY_FALLBACK: Readonly<BranchCurrency> = { code: "IDR", locale: "id-ID" };

export const LOCALE_BY_CURRENCY = { IDR: "id-ID", AUD: "en-AU" } as const;

let cached: BranchCurrency = { ...CURRENCY_FALLBACK };
let setInThisRun = false;

export function getCachedCurrency(): BranchCurrency {
  return { ...cached };
}

/**
 * Sets the branch's currency. Any code except AUD counts as IDR. Without a locale, the currency's
 * usual one is used.
 */
export function setCachedCurrency(code?: unknown, locale?: string): BranchCurrency {
  cached = toBranchCurrency(code, locale);
  setInThisRun = true;
  return getCachedCurrency();
}

/**
 * Applies the currency that an earlier run of the app has stored. Does nothing if this run has
 * already set one.
 */
export function restoreCachedCurrency(code: unknown, locale?: string): void {
  if (!setInThisRun) cached = toBranchCurrency(code, locale);
}

function toBranchCurrency(value: unknown, locale?: string): BranchCurrency {
  const code = readText(value).trim().toUpperCase() === "AUD" ? "AUD" : "IDR";
  return { code, locale: locale?.trim() || LOCALE_BY_CURRENCY[code] };
}
