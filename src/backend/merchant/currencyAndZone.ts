/**
 * The branch's currency and time zone. The backend's merchant profile decides, then what an earlier
 * run stored, then the usual ones of Indonesia.
 */

import { applyBranchLanguagePolicy } from "../../base/i18n/language";
import {
  type BranchCurrency,
  restoreCachedCurrency,
  setCachedCurrency,
} from "../../base/money/currency";
import { firstText } from "../../base/reading";
import { normalizeTz, restoreCachedTimezone, setCachedTimezone } from "../../base/time/zone";
import { fetchProfilePlaces, keep, readKept } from "./profile";

export async function syncCurrencyFromProfile(): Promise<BranchCurrency> {
  const text = await readProfileText("currency");
  if (text === "") return setCachedCurrency(...(await readKept("Branch", "Currency")));
  const currency = setCachedCurrency(text);
  await keep("Branch", "Currency", currency.code, currency.locale);
  return currency;
}

export async function syncTimezoneFromProfile(): Promise<string> {
  const zone = normalizeTz(await readProfileText("timezone"));
  if (zone === null) return setCachedTimezone((await readKept("Branch", "Timezone"))[0]);
  setCachedTimezone(zone);
  await keep("Branch", "Timezone", zone);
  return zone;
}

/**
 * At start, before anything shows money or a time: a session outlives a restart, and so must what
 * its branch counts in. The currency comes first, since it decides the usual time zone.
 */
export async function restoreBranchSettings(): Promise<void> {
  restoreCachedCurrency(...(await readKept("Branch", "Currency")));
  restoreCachedTimezone((await readKept("Branch", "Timezone"))[0]);
  applyBranchLanguagePolicy();
}

async function readProfileText(field: "currency" | "timezone"): Promise<string> {
  return firstText(await fetchProfilePlaces(), [field]);
}
