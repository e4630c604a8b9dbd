import {
  syncCurrencyFromProfile,
  syncTimezoneFromProfile,
} from "../backend/merchant/currencyAndZone";
import { syncMerchantTypeFromProfile } from "../backend/merchant/syncMerchant";
import { noteFailure } from "../base/failures";
import { DAY_MS } from "../base/time/days";
import { getSession } from "../session/session";
import { syncPosConfigFromServer } from "../shop/posConfig/syncPosConfig";

let lastRead = 0;

/** What the merchant has set, as each sign-in reads it. */
export function readMerchantSettings(terminalId: string): void {
  lastRead = Date.now();
  syncPosConfigFromServer(terminalId).catch(noteFailure("keep the terminal's settings"));
  syncMerchantTypeFromProfile().catch(noteFailure("keep the merchant's type"));
}

/** For a till at which somebody is always signed in. */
export function readMerchantSettingsDaily(): void {
  const terminalId = getSession()?.terminalId;
  if (!terminalId || Math.abs(Date.now() - lastRead) < DAY_MS) return;
  readMerchantSettings(terminalId);
  void syncCurrencyFromProfile();
  void syncTimezoneFromProfile();
}
