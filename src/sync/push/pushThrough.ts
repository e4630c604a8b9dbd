import { listOutbox } from "../../backend/outbox/outbox";
import { type PushResult, pushAll } from "./push";

/**
 * Sends what waits, and what could only be said after that: a sale must be an order of the backend before
 * it can be paid there. What was queued while a run was under way goes with the next one, so that nobody
 * who pushes leaves something behind.
 */
export async function pushThrough(): Promise<PushResult> {
  let sent = 0;
  for (;;) {
    const run = await pushAll();
    sent += run.sent;
    const hasMore = listOutbox().some(({ status }) => status === "antre");
    // What has failed says nothing of what is new, as long as the backend takes anything.
    if (!hasMore || run.sent === 0) return { sent, failed: run.failed };
  }
}
