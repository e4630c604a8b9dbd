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
    // After a trouble the next push is soon enough.
    if (!hasMore || run.failed > 0 || run.sent === 0) return { sent, failed: run.failed };
  }
}
