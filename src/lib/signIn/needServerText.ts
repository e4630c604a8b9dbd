import { getMaxOfflineGrantDays } from "../../session/grantPolicy";
import { getLang } from "../i18n/language";
import { tr } from "../i18n/lookup";

/** Said when the backend is needed and can't be had; it names how long offline sign-ins last. */
export function needServerText(): string {
  const days = getMaxOfflineGrantDays();
  return `${tr("need_be")} ${getLang() === "en" ? `(${days}-day grant)` : `(grant ${days} hari)`}`;
}
