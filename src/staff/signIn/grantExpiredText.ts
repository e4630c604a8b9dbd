import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { fmtDateInTz } from "../../base/time/format";

/**
 * Returns the message that a grant has expired. It names the tablet's date, because a clock that is
 * weeks ahead expires every grant.
 */
export function grantExpiredText(): string {
  const date = fmtDateInTz(new Date(), getLang());
  return `${tr("grant_expired")} ${fillPlaceholders(tr("grant_tablet_date"), { d: date })}`;
}
