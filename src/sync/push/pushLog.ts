import { createTroubleLog } from "../../base/appLog";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";

const log = createTroubleLog("sync");

/** Writes one line to the log if something has failed in a run. `troubles`: what has failed. */
export async function logTroubles(
  { sent, failed }: { sent: number; failed: number },
  troubles: ReadonlySet<string>,
): Promise<void> {
  const detail = [...troubles].sort().join(", ");
  await log(detail && fill(tr("sync_push_done"), { s: sent, f: failed }), detail);
}
