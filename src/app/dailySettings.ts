import {
  syncCurrencyFromProfile,
  syncTimezoneFromProfile,
} from "../backend/merchant/currencyAndZone";
import { onProfileSilent } from "../backend/merchant/profile";
import { syncMerchantTypeFromProfile } from "../backend/merchant/syncMerchant";
import { noteFailure } from "../base/failures";
import { applyBranchLanguagePolicy } from "../base/i18n/language";
import { DAY_MS, shopDayOf } from "../base/time/days";
import { getSession } from "../session/session";
import { syncPosConfigFromServer } from "../shop/posConfig/syncPosConfig";
import { pullUnlessPulledToday } from "../sync/pull/pullMaster";

let lastRead = 0;

/** What the merchant has set, as each sign-in reads it. */
export function readMerchantSettings(terminalId: string): void {
  lastRead = Date.now();
  void read("keep the terminal's settings", () => syncPosConfigFromServer(terminalId));
  syncMerchantTypeFromProfile().catch(noteFailure("keep the merchant's type"));
}

/** Prices, staff, rights, tables and all else that a branch has, unless they have come today. */
export function readMasterData(): Promise<void> {
  return read("bring the master data", () => pullUnlessPulledToday().then(() => true));
}

/** For a till at which somebody is always signed in. */
export function readMerchantSettingsDaily(): void {
  const terminalId = getSession()?.terminalId;
  if (!terminalId || shopDayOf(lastRead) === shopDayOf(Date.now())) return;
  // At the start it is read later, once the device's own first data are there.
  if (lastRead > 0) {
    // What has failed all day is asked for less and less often.
    rests.clear();
    void readMasterData();
  }
  readMerchantSettings(terminalId);
  void syncCurrencyFromProfile();
  void syncTimezoneFromProfile();
}

/** Whether the backend has told it. */
type Reading = () => Promise<boolean>;

/** What a sign-in wanted to know, and couldn't. */
const missed = new Map<string, Reading>();

/** How long each has rested after its last try, and until when. */
const rests = new Map<string, { ms: number; until: number }>();
const FIRST_REST_MS = 30_000;

/** The backend has just answered, so it may tell more. What fails each time is asked less and less often. */
export function readMissed(): void {
  for (const [what, reading] of [...missed]) {
    const rest = rests.get(what);
    if (rest && Date.now() < rest.until) continue;
    const ms = rest ? Math.min(DAY_MS, 2 * rest.ms) : FIRST_REST_MS;
    rests.set(what, { ms, until: Date.now() + ms });
    void read(what, reading);
  }
}

/** Somebody signs in: whatever an earlier one has missed is read anew. */
export function forgetMissed(): void {
  missed.clear();
  rests.clear();
}

async function read(what: string, reading: Reading): Promise<void> {
  missed.delete(what);
  if (!(await reading().catch(noteFailure(what, false)))) missed.set(what, reading);
}

onProfileSilent(() => {
  missed.set("read the profile", async () => {
    await Promise.all([
      syncCurrencyFromProfile().then(applyBranchLanguagePolicy),
      syncTimezoneFromProfile(),
      syncMerchantTypeFromProfile(),
    ]);
    return true;
  });
});
