import { isUnsent, listOutbox } from "../../backend/outbox/outbox";
import { type PushResult, pushAll } from "./push";

/**
 * Sends what waits, and what could only be said after that: a sale must be an order of the backend before
 * it can be paid there, and nobody should look at an unpaid one until the next run.
 */
export async function pushThrough(): Promise<PushResult> {
  const known = new Set(listOutbox().map(({ id }) => id));
  const first = await pushAll();
  const hasMore = listOutbox().some((item) => isUnsent(item) && !known.has(item.id));
  // After a trouble the next run is soon enough.
  if (first.failed > 0 || !hasMore) return first;
  const { sent, failed } = await pushAll();
  return { sent: first.sent + sent, failed };
}
