import { getCachedCurrency } from "../money/currency";
import { getLang, type Lang } from "./language";
import { findTextEntry, type TextKey } from "./texts";

export type { TextKey } from "./texts";

const warnedKeys = new Set<string>();

/** Returns the text for a key, in the given language or else the current one. */
export function tOf(key: TextKey, lang?: Lang | null): string {
  // A key that is put together at run time may be missing, whatever its type says.
  const entry = findTextEntry(key);
  if (entry) return (lang ?? getLang()) === "en" ? entry.en : entry.id;
  if (!warnedKeys.has(key)) {
    warnedKeys.add(key);
    console.warn(`[i18n] missing key "${key}"`);
  }
  return "";
}

export const tr = tOf;

/**
 * Returns the text for a key. If the branch uses Australian dollars and the key has a text of its
 * own for them, returns that one.
 */
export function tCur(key: TextKey, lang?: Lang | null): string {
  const variant = `${key}_aud`;
  return getCachedCurrency().code === "AUD" && findTextEntry(variant)
    ? tOf(variant as TextKey, lang)
    : tOf(key, lang);
}
