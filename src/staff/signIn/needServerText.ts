import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { getMaxOfflineGrantDays } from "../../session/grantPolicy";

/** Said when the backend is needed and can't be had; it names how long offline sign-ins last. */
export function needServerText(): string {
  const days = getMaxOfflineGrantDays();
  return `${tr("need_be")} ${getLang() === "en" ? `(${days}-day grant)` : `(grant ${days} hari)`}`;
}
