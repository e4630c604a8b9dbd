/** The names of the branch and the user for the screens' headers. */

import { tr } from "../../base/i18n/lookup";
import { getTerminal } from "../../session/binding";
import { getSession } from "../../session/session";

export function getOutletName(): string {
  return getSession()?.outlet || getTerminal().branchName || tr("outlet_fallback");
}

export function getUserName(): string {
  const session = getSession();
  return session?.name?.trim() || session?.username?.trim() || tr("fallback_user");
}
