/**
 * Moments in which the backend's refusal must wait: the change that a guest gets stands on the screen, and
 * nowhere else, or an order is being rung up.
 */

/** Somebody may leave the screen open, and what waits for the merchant needs a sign-in. */
const LONGEST_MS = 20_000;
/** The next screen may hold it too. */
const HANDOVER_MS = 500;

type Hold = { longestMs: number };

const holds = new Set<Hold>();
let waiting: (() => void) | null = null;

/** Gives the way to let go. An end waits no longer than `longestMs`, counted from when it came. */
export function holdSession(longestMs = LONGEST_MS): () => void {
  const hold = { longestMs };
  holds.add(hold);
  if (waiting) letGoAfter(hold, longestMs);
  return () => letGoAfter(hold, HANDOVER_MS);
}

/** At once, unless somebody holds the session. */
export function endWhenFree(end: () => void): void {
  if (holds.size === 0) {
    end();
    return;
  }
  if (!waiting) for (const hold of holds) letGoAfter(hold, hold.longestMs);
  waiting = end;
}

function letGoAfter(hold: Hold, ms: number): void {
  setTimeout(() => {
    if (!holds.delete(hold) || holds.size > 0) return;
    const end = waiting;
    waiting = null;
    end?.();
  }, ms);
}
