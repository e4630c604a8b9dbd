import {
  syncCurrencyFromProfile,
  syncTimezoneFromProfile,
} from "../backend/merchant/currencyAndZone";
import { onProfileUnanswered } from "../backend/merchant/profile";
import { syncMerchantTypeFromProfile } from "../backend/merchant/syncMerchant";
import { logAndReturn } from "../base/failures";
import { applyBranchLanguagePolicy } from "../base/i18n/language";
import { DAY_MS, shopDayOf } from "../base/time/days";
import { getSession } from "../session/session";
import { syncPosConfigFromServer } from "../shop/posConfig/syncPosConfig";
import { pullUnlessPulledToday } from "../sync/pull/pullMaster";

// When the merchant's settings were last requested, in milliseconds; 0 if not since the app
// started.
let settingsRequestedAt = 0;

/**
 * Reads from the backend: the terminal's configuration, the merchant's type, and whether delivery
 * and tips are offered. Doesn't wait for the answers.
 */
export function readMerchantSettings(terminalId: string): void {
  settingsRequestedAt = Date.now();
  void readOrRetryLater("store the terminal's settings", () => syncPosConfigFromServer(terminalId));
  syncMerchantTypeFromProfile().catch(logAndReturn("store the merchant's type"));
}

/**
 * Pulls the branch's data (prices, staff, tables, sales …), except for the lists that were already
 * pulled today.
 */
export function pullMasterDataDaily(): Promise<void> {
  return readOrRetryLater("pull the master data", () => pullUnlessPulledToday().then(() => true));
}

/**
 * Reads the settings and the master data again if the settings weren't read today yet. Otherwise a
 * till at which the same user stays signed in for days would keep old prices.
 */
export function readMerchantSettingsDaily(): void {
  const terminalId = getSession()?.terminalId;
  if (!terminalId || shopDayOf(settingsRequestedAt) === shopDayOf(Date.now())) return;
  // Skipped on the first call after the start: `useAppServices` pulls the master data itself, once
  // the database has its first rows.
  if (settingsRequestedAt > 0) {
    // The pauses after failed reads may be a day long by now. On a new day they begin anew.
    retryPauses.clear();
    void pullMasterDataDaily();
  }
  readMerchantSettings(terminalId);
  void syncCurrencyFromProfile();
  void syncTimezoneFromProfile();
}

/** Reads something from the backend. If it resolves to false or rejects, it is repeated later. */
type BackendRead = () => Promise<boolean>;

/** The reads that failed, by their name in the log. */
const failedReads = new Map<string, BackendRead>();

/** For each repeated read: how long it must pause before the next try, and when that pause ends. */
const retryPauses = new Map<string, { ms: number; until: number }>();
const FIRST_RETRY_PAUSE_MS = 30_000;

/**
 * Repeats the failed reads whose pause is over. Call it when the backend has answered a request.
 * Each pause is twice as long as the last one, up to a day.
 */
export function retryFailedReads(): void {
  for (const [what, reading] of [...failedReads]) {
    const pause = retryPauses.get(what);
    if (pause && Date.now() < pause.until) continue;
    const ms = pause ? Math.min(DAY_MS, 2 * pause.ms) : FIRST_RETRY_PAUSE_MS;
    retryPauses.set(what, { ms, until: Date.now() + ms });
    void readOrRetryLater(what, reading);
  }
}

/** Drops all failed reads. Call it at a sign-in, which reads everything anew. */
export function clearFailedReads(): void {
  failedReads.clear();
  retryPauses.clear();
}

async function readOrRetryLater(what: string, reading: BackendRead): Promise<void> {
  failedReads.delete(what);
  if (!(await reading().catch(logAndReturn(what, false)))) failedReads.set(what, reading);
}

onProfileUnanswered(() => {
  failedReads.set("read the profile", async () => {
    await Promise.all([
      syncCurrencyFromProfile().then(applyBranchLanguagePolicy),
      syncTimezoneFromProfile(),
      syncMerchantTypeFromProfile(),
    ]);
    return true;
  });
});
