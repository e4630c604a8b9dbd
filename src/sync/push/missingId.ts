/**
 * Handles entries that the backend has accepted without returning an id. The entry is sent again
 * under the same key, because the next answer may have the id. After three attempts it counts as
 * sent, with a note about what can't be reported later.
 */

import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { tr } from "../../base/i18n/lookup";
import { markFailed } from "./pushOutcome";

const MAX_TIMES = 3;

/** The note for the user: what can't be reported about an order or drawer without an id. */
export const missingIdMessage = (what: "order" | "drawer"): string => tr(`sync_no_id_${what}`);

/**
 * Counts an attempt after which the backend returned no id. Returns whether the entry stays queued
 * for another attempt. After the third one it doesn't.
 */
export function mustRetryForId(item: OutboxItem): boolean {
  item.takenWithoutId = (item.takenWithoutId ?? 0) + 1;
  if (item.takenWithoutId >= MAX_TIMES) return false;
  markFailed(item, tr("sync_no_id_again"));
  return true;
}
