/**
 * Delays the end of a session that the backend no longer accepts. The cashier can still read how
 * much money to give back after a payment, or finish an order to which they are adding dishes.
 */

/**
 * The longest delay by one screen, unless the caller of `holdSession` sets another one. It has a
 * limit because unsent data can be sent only after a new sign-in.
 */
const MAX_HOLD_MS = 20_000;
/**
 * The session stays held for this long after its release, so that the next screen can hold it too.
 */
const HANDOVER_MS = 500;

type Hold = { longestMs: number };

const holds = new Set<Hold>();
let pendingEnd: (() => void) | null = null;

/**
 * Delays the end of the session if the backend no longer accepts it, for `longestMs` at most.
 * Returns a function that releases the session. A sign-out by the user or a takeover of the
 * terminal isn't delayed.
 */
export function holdSession(longestMs = MAX_HOLD_MS): () => void {
  const hold = { longestMs };
  holds.add(hold);
  if (pendingEnd) releaseAfter(hold, longestMs);
  return () => releaseAfter(hold, HANDOVER_MS);
}

/**
 * Calls `end` when nothing holds the session any more; immediately if nothing holds it now. If it
 * is called again before that, only the last `end` is called. Each hold ends by itself after its
 * longest delay.
 */
export function endSessionWhenReleased(end: () => void): void {
  if (holds.size === 0) {
    end();
    return;
  }
  if (!pendingEnd) for (const hold of holds) releaseAfter(hold, hold.longestMs);
  pendingEnd = end;
}

function releaseAfter(hold: Hold, ms: number): void {
  setTimeout(() => {
    if (!holds.delete(hold) || holds.size > 0) return;
    const end = pendingEnd;
    pendingEnd = null;
    end?.();
  }, ms);
}
