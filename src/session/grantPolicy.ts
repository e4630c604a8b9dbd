/** The number of days for which the merchant lets a user sign in without the backend. */

import { createStoredValue } from "../base/storedValue";
import { sessionListeners } from "./listeners";

export const DEFAULT_MAX_OFFLINE_GRANT_DAYS = 7;

const maxDays = createStoredValue<number>({
  key: "tamboru.session.grantPolicy",
  initial: DEFAULT_MAX_OFFLINE_GRANT_DAYS,
  parse: (text) => parseDays(text) ?? undefined,
  format: String,
});

export const loadGrantPolicy = maxDays.load;
export const getMaxOfflineGrantDays = maxDays.get;

export function setMaxOfflineGrantDays(value: number | string): void {
  maxDays.set(parseDays(value) ?? DEFAULT_MAX_OFFLINE_GRANT_DAYS);
  sessionListeners.notify();
}

function parseDays(value: number | string): number | null {
  const number = Math.floor(Number(value));
  return Number.isFinite(number) ? Math.min(365, Math.max(0, number)) : null;
}
