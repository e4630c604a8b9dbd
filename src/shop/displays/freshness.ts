import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { DISPLAY_STALE_MS } from "./displayBus";

/** What a screen on the wall says of old data, with their age; the empty text while they are fresh. */
export function staleText(isLive: boolean, heardAt: number): string {
  const age = Date.now() - heardAt;
  if (isLive && heardAt > 0 && age <= DISPLAY_STALE_MS) return "";
  return heardAt > 0 ? `${tr("disp_stale")} · ${ageText(age)}` : tr("disp_stale");
}

function ageText(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1000));
  return seconds < 120
    ? fill(tr("disp_age_s"), { n: seconds })
    : fill(tr("disp_age_m"), { n: Math.floor(seconds / 60) });
}
