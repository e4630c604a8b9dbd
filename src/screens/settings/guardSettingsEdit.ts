import { appAlert } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { getSession } from "../../session/session";
import { requireAccess } from "../../staff/access/accessRules";

/** Whether the signed-in user may change settings. Shows an alert if they may not. */
export async function guardSettingsEdit(): Promise<boolean> {
  const session = getSession();
  const user = session?.userId || session?.username || "";
  const { ok, reason } = await requireAccess(user, "settings.edit").catch(() => ({
    ok: false,
    reason: "db-unready",
  }));
  if (!ok)
    appAlert(tr("sett_denied_title"), fillPlaceholders(tr("sett_denied_msg"), { r: reason }));
  return ok;
}
