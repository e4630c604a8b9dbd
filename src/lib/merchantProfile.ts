import { unwrap } from "./api/answers";
import { apiFetch } from "./api/apiFetch";
import { readRecord } from "./api/reading";
import { initDb, queryFirst } from "./db/database";
import { saveMerchantSetting } from "./db/merchantSettings";
import { applyBranchLanguagePolicy } from "./i18n/language";
import { type BranchCurrency, restoreCachedCurrency, setCachedCurrency } from "./money/currency";
import { normalizeTz, restoreCachedTimezone, setCachedTimezone } from "./time/zone";

/**
 * The branch's currency and time zone. The backend's merchant profile decides, then what an earlier
 * run stored, then the usual ones of Indonesia.
 */

export async function syncCurrencyFromProfile(): Promise<BranchCurrency> {
  const text = await readProfileText("currency");
  if (text === null) return setCachedCurrency(...(await readStored("Currency")));
  const currency = setCachedCurrency(text);
  await store("Currency", currency.code, currency.locale);
  return currency;
}

export async function syncTimezoneFromProfile(): Promise<string> {
  const zone = normalizeTz(await readProfileText("timezone"));
  if (zone === null) return setCachedTimezone((await readStored("Timezone"))[0]);
  setCachedTimezone(zone);
  await store("Timezone", zone);
  return zone;
}

/**
 * At start, before anything shows money or a time: a session outlives a restart, and so must what
 * its branch counts in. The currency comes first, since it decides the usual time zone.
 */
export async function restoreBranchSettings(): Promise<void> {
  restoreCachedCurrency(...(await readStored("Currency")));
  restoreCachedTimezone((await readStored("Timezone"))[0]);
  applyBranchLanguagePolicy();
}

async function readProfileText(field: "currency" | "timezone"): Promise<string | null> {
  const answer = await apiFetch("api/merchant/profile", { method: "GET" });
  if (!answer.ok || answer.fromDummy) return null;
  const profile = readRecord(unwrap(answer.data).data);
  const places = [profile, profile.merchant, profile.branch, profile.profile, profile.data];
  const texts = places.map((place) => readRecord(place)[field]);
  return texts.find((text): text is string => typeof text === "string" && !!text.trim()) ?? null;
}

/** The two values of a row; nothing when there is no row, or an empty one. */
async function readStored(name: "Currency" | "Timezone"): Promise<[string?, string?]> {
  try {
    await initDb();
    const row = await queryFirst<{ value1: string | null; value2: string | null }>(
      "SELECT value1, value2 FROM ms_setting WHERE key1 = 'Branch' AND key2 = ? LIMIT 1",
      [name],
    );
    return row?.value1?.trim() ? [row.value1, row.value2 ?? undefined] : [];
  } catch {
    return [];
  }
}

/** What can't be stored is in force all the same, until the app ends. */
async function store(name: "Currency" | "Timezone", value1: string, value2?: string) {
  try {
    await initDb();
    await saveMerchantSetting("Branch", name, value1, value2);
  } catch {}
}
