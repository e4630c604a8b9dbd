import { createTroubleLog } from "../../base/appLog";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";

const log = createTroubleLog("sync");

/** One line for a run in which something failed. */
export async function logTroubles(
  { sent, failed }: { sent: number; failed: number },
  troubles: ReadonlySet<string>,
): Promise<void> {
  const detail = [...troubles].sort().join(", ");
  await log(detail && fill(tr("sync_push_done"), { s: sent, f: failed }), detail);
}
