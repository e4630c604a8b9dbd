import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { getMaxOfflineGrantDays } from "../../session/grantPolicy";

/** Said when the backend is needed and can't be had; it names how long offline sign-ins last. */
export function needServerText(): string {
  return `${tr("need_be")} ${fill(tr("need_be_grant"), { n: getMaxOfflineGrantDays() })}`;
}
