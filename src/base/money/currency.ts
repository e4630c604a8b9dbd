import { readText } from "../reading";

export type BranchCurrency = { code: "IDR" | "AUD"; locale: string };

export const CURRENCY_FALLBACK: Readonly<BranchCurrency> = { code: "IDR", locale: "id-ID" };

export const LOCALE_BY_CURRENCY = { IDR: "id-ID", AUD: "en-AU" } as const;

let cachedCurrency: BranchCurrency = { ...CURRENCY_FALLBACK };
let isSetInThisRun = false;

export function getCachedCurrency(): BranchCurrency {
  return { ...cachedCurrency };
}

/**
 * Sets the branch's currency. Any code except AUD counts as IDR. Without a locale, the currency's
 * usual one is used.
 */
export function setCachedCurrency(code?: unknown, locale?: string): BranchCurrency {
  cachedCurrency = toBranchCurrency(code, locale);
  isSetInThisRun = true;
  return getCachedCurrency();
}

/**
 * Applies the currency that an earlier run of the app has stored. Does nothing if this run has
 * already set one.
 */
export function restoreCachedCurrency(code: unknown, locale?: string): void {
  if (!isSetInThisRun) cachedCurrency = toBranchCurrency(code, locale);
}

function toBranchCurrency(value: unknown, locale?: string): BranchCurrency {
  const code = readText(value).trim().toUpperCase() === "AUD" ? "AUD" : "IDR";
  return { code, locale: locale?.trim() || LOCALE_BY_CURRENCY[code] };
}
