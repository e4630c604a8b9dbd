import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";

/**
 * How long a push pauses between two entries, and how long it waits for an answer. Tests set
 * shorter times.
 */
export const pushTiming = {
  betweenItemsMs: 150,
  /** Must be at least 1000. */
  answerMs: IMMEDIATE_TIMEOUT_MS,
};
