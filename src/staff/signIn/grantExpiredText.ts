import { fill } from "../../base/i18n/fill";
import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { fmtDateInTz } from "../../base/time/format";

/** With the tablet's date: a clock that is weeks ahead ends every grant. */
export function grantExpiredText(): string {
  const date = fmtDateInTz(new Date(), getLang());
  return `${tr("grant_expired")} ${fill(tr("grant_tablet_date"), { d: date })}`;
}
