import { getCachedCurrency } from "../money/currency";
import { getLang, type Lang } from "./language";
import { findEntry, type TextKey } from "./texts";

export type { TextKey } from "./texts";

const warnedKeys = new Set<string>();

/** The text of a key, in the given language or the current one. */
export function tOf(key: TextKey, lang?: Lang | null): string {
  // Keys that a caller puts together at run time may be missing, whatever their type says.
  const entry = findEntry(key);
  if (entry) return (lang ?? getLang()) === "en" ? entry.en : entry.id;
  if (!warnedKeys.has(key)) {
    warnedKeys.add(key);
    console.warn(`[i18n] missing key "${key}"`);
  }
  return "";
}

export const tr = tOf;

/** As `tOf`, with the wording for Australian dollars where the branch counts in them. */
export function tCur(key: TextKey, lang?: Lang | null): string {
  const variant = `${key}_aud`;
  return getCachedCurrency().code === "AUD" && findEntry(variant)
    ? tOf(variant as TextKey, lang)
    : tOf(key, lang);
}
