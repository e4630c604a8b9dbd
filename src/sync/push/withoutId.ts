/**
 * What the backend has taken without saying under which id. The same key may bring the id with the next run;
 * after three times it counts as sent, and its note tells what the merchant never hears of.
 */

import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { tr } from "../../base/i18n/lookup";
import { noteFailed } from "./pushOutcome";

const MAX_TIMES = 3;

/** For people: what can't be reported of something that has no id. */
export const lossWithoutId = (what: "order" | "drawer"): string => tr(`sync_no_id_${what}`);

/** Counts one more time, and gives false after the last. */
export function isAskedAgain(item: OutboxItem): boolean {
  item.takenWithoutId = (item.takenWithoutId ?? 0) + 1;
  if (item.takenWithoutId >= MAX_TIMES) return false;
  noteFailed(item, tr("sync_no_id_again"));
  return true;
}
