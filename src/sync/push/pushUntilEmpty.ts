import { listOutbox } from "../../backend/outbox/outbox";
import { type PushResult, pushAll } from "./push";

/**
 * Pushes until every entry of the outbox has been tried, or until a run sends nothing. One run
 * isn't enough: a payment can only be sent after its sale, and new entries may be queued during a
 * run. Returns how many entries were sent in all, and how many failed in the last run.
 */
export async function pushUntilEmpty(): Promise<PushResult> {
  let sent = 0;
  for (;;) {
    const run = await pushAll();
    sent += run.sent;
    const hasMore = listOutbox().some(({ status }) => status === "antre");
    // Goes on although entries have failed, as long as the backend accepts others.
    if (!hasMore || run.sent === 0) return { sent, failed: run.failed };
  }
}
