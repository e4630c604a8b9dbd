/**
 * The branch's currency and time zone. They come from the merchant's profile in the backend. If it
 * doesn't have them, the stored values are used, else default ones.
 */

import { applyBranchLanguagePolicy } from "../../base/i18n/language";
import {
  type BranchCurrency,
  restoreCachedCurrency,
  setCachedCurrency,
} from "../../base/money/currency";
import { firstText } from "../../base/reading";
import { normalizeTz, restoreCachedTimezone, setCachedTimezone } from "../../base/time/zone";
import { fetchProfileRecords, readStoredSetting, storeSetting } from "./profile";

export async function syncCurrencyFromProfile(): Promise<BranchCurrency> {
  const text = await readProfileText("currency");
  if (text === "") return setCachedCurrency(...(await readStoredSetting("Branch", "Currency")));
  const currency = setCachedCurrency(text);
  await storeSetting("Branch", "Currency", currency.code, currency.locale);
  return currency;
}

export async function syncTimezoneFromProfile(): Promise<string> {
  const zone = normalizeTz(await readProfileText("timezone"));
  if (zone === null) return setCachedTimezone((await readStoredSetting("Branch", "Timezone"))[0]);
  setCachedTimezone(zone);
  await storeSetting("Branch", "Timezone", zone);
  return zone;
}

/**
 * Applies the stored currency and time zone. Call it when the app starts, before it shows any
 * amount or time. The currency comes first, because the default time zone depends on it. With AUD,
 * the language is locked to English.
 */
export async function restoreBranchSettings(): Promise<void> {
  restoreCachedCurrency(...(await readStoredSetting("Branch", "Currency")));
  restoreCachedTimezone((await readStoredSetting("Branch", "Timezone"))[0]);
  applyBranchLanguagePolicy();
}

async function readProfileText(field: "currency" | "timezone"): Promise<string> {
  return firstText(await fetchProfileRecords(), [field]);
}
