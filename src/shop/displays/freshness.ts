import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { DISPLAY_STALE_MS } from "./displayBus";

/**
 * The warning of a wall display that its data may be outdated, with their age if it is known. Empty
 * if the connection is open and the last event is at most 30 seconds old. `receivedAt`: when that
 * event arrived; 0 if there was none.
 */
export function outdatedWarning(isLive: boolean, receivedAt: number): string {
  const age = Date.now() - receivedAt;
  if (isLive && receivedAt > 0 && age <= DISPLAY_STALE_MS) return "";
  return receivedAt > 0 ? `${tr("disp_stale")} · ${formatAge(age)}` : tr("disp_stale");
}

function formatAge(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1000));
  return seconds < 120
    ? fillPlaceholders(tr("disp_age_s"), { n: seconds })
    : fillPlaceholders(tr("disp_age_m"), { n: Math.floor(seconds / 60) });
}
