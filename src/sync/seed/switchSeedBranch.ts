/*
 * Turns the demo shop into an Australian or an Indonesian one. It stores the branch's settings
 * first, then updates the cached currency, language policy and timezone, so that the running app
 * follows without a restart. For Australia it also writes a sample order. Failed writes are logged
 * and don't stop the switch.
 */
import { initDb } from "../../base/db/database";
import { saveMerchantSetting } from "../../base/db/merchantSettings";
import { applyBranchLanguagePolicy } from "../../base/i18n/language";
import { setCachedCurrency } from "../../base/money/currency";
import { AUD_TEST_BRANCH_ID, DEMO_BRANCH_ID, DEMO_BRANCH_NAME } from "../../base/seedIds";
import { setCachedTimezone, TZ_JAKARTA, TZ_PERTH } from "../../base/time/zone";
import { seedAudSampleOrder } from "./demoSales";
import { logSeedFailure } from "./logSeedFailure";
import { dbNowUtc } from "./seedTimes";

const INDONESIA = {
  name: DEMO_BRANCH_NAME,
  branchId: DEMO_BRANCH_ID,
  currency: "IDR",
  locale: "id",
  timezone: TZ_JAKARTA,
  tax: "11",
};

const AUSTRALIA = {
  name: "Kopi Lembayung Perth",
  branchId: AUD_TEST_BRANCH_ID,
  currency: "AUD",
  locale: "en-AU",
  timezone: TZ_PERTH,
  tax: "10",
};

/**
 * Switches the demo branch to Australia ("AUD") or back to Indonesia, to try the app in another
 * currency. No screen offers this.
 */
export async function switchSeedBranchForTest(currency: string): Promise<void> {
  await initDb();
  // The comparison is exact: "aud" or an unknown currency selects Indonesia.
  const isAud = currency === "AUD";
  const branch = isAud ? AUSTRALIA : INDONESIA;
  // Only "PPN" follows the chosen branch. The two rows with a branch id are written with their own
  // rates at each switch, so AUD gives 10 for "PPN" and still 11 for the Indonesian branch.
  const settings = [
    ["Branch", "Name", branch.name, branch.branchId],
    ["Branch", "Currency", branch.currency, branch.locale],
    ["Branch", "Timezone", branch.timezone, ""],
    ["Tax", "PPN", branch.tax, ""],
    ["Tax", `PPN_${DEMO_BRANCH_ID}`, INDONESIA.tax, ""],
    ["Tax", `PPN_${AUD_TEST_BRANCH_ID}`, AUSTRALIA.tax, ""],
  ] as const;
  for (const [key1, key2, value1, value2] of settings) {
    // Caught for each setting, so that one failed write doesn't keep the others from being stored.
    // The caches below change even then.
    await saveMerchantSetting(key1, key2, value1, value2).catch((error) =>
      logSeedFailure(`switch cabang uji ${currency} (${key1}/${key2}) gagal`, error),
    );
  }
  // The language policy gets no argument, so the new currency is cached before it is applied.
  setCachedCurrency(branch.currency, branch.locale);
  applyBranchLanguagePolicy();
  setCachedTimezone(branch.timezone);
  if (!isAud) return;
  await seedAudSampleOrder(dbNowUtc()).catch((error) =>
    logSeedFailure("order contoh AUD gagal", error),
  );
}
