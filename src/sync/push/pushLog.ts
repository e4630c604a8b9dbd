import { createProblemLog } from "../../base/appLog";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";

const log = createProblemLog("sync");

/**
 * Logs what has failed in a run, unless the same has failed in the run before. `troubles`: for each
 * failure, the kind of entry and the outcome.
 */
export async function logPushFailures(
  { sent, failed }: { sent: number; failed: number },
  troubles: ReadonlySet<string>,
): Promise<void> {
  const detail = [...troubles].sort().join(", ");
  await log(detail && fillPlaceholders(tr("sync_push_done"), { s: sent, f: failed }), detail);
}
