import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { getMaxOfflineGrantDays } from "../../session/grantPolicy";

/**
 * Returns the message that this sign-in needs the backend. It says for how many days offline
 * sign-ins are possible.
 */
export function needServerText(): string {
  return `${tr("need_be")} ${fillPlaceholders(tr("need_be_grant"), { n: getMaxOfflineGrantDays() })}`;
}
