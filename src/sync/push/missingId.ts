/**
 * Handles entries that the backend has accepted without returning an id. The entry is sent again
 * under the same key, because the next answer may have the id. After three attempts it counts as
 * sent, with a note about what can't be reported later.
 */

import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { tr } from "../../base/i18n/lookup";
import { markFailed } from "./pushOutcome";

const MAX_ATTEMPTS = 3;

/** The note for the user: what can't be reported about an order or drawer without an id. */
export const missingIdMessage = (what: "order" | "drawer"): string => tr(`sync_no_id_${what}`);

/**
 * Counts how often the backend has accepted this entry without returning an id. Returns true if the
 * entry must be sent again, and marks it as failed. Returns false from the third time on.
 */
export function mustRetryForId(item: OutboxItem): boolean {
  item.takenWithoutId = (item.takenWithoutId ?? 0) + 1;
  if (item.takenWithoutId >= MAX_ATTEMPTS) return false;
  markFailed(item, tr("sync_no_id_again"));
  return true;
}
