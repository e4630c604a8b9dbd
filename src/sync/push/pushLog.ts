import { logApp } from "../../base/appLog";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";

let lastDetail = "";

/**
 * One line for a run in which something failed. None when the run before had the same troubles: what is
 * refused for days would soon have pushed everything else out of the log.
 */
export async function logTroubles(
  { sent, failed }: { sent: number; failed: number },
  troubles: ReadonlySet<string>,
): Promise<void> {
  const detail = [...troubles].sort().join(", ");
  const isNews = detail !== "" && detail !== lastDetail;
  lastDetail = detail;
  const message = fill(tr("sync_push_done"), { s: sent, f: failed });
  if (isNews) await logApp("WARN", "sync", message, detail);
}
