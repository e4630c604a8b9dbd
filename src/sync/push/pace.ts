import { IMMEDIATE_TIMEOUT_MS } from "../../base/withTimeout";

/** How a push spares the backend, and how long it waits for it. Tests may be in more of a hurry. */
export const pace = {
  betweenItemsMs: 150,
  /** At least a second. */
  answerMs: IMMEDIATE_TIMEOUT_MS,
};
