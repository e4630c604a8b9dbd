/**
 * Moments in which the backend's refusal must wait: the change that a guest gets stands on the screen, and
 * nowhere else.
 */

/** Somebody may leave the screen open, and what waits for the merchant needs a sign-in. */
const LONGEST_MS = 20_000;
/** The next screen may hold it too. */
const HANDOVER_MS = 500;

const holds = new Set<object>();
let waiting: (() => void) | null = null;

/** Gives the way to let go. */
export function holdSession(): () => void {
  const hold = {};
  holds.add(hold);
  const end = () => {
    if (!holds.delete(hold) || holds.size > 0) return;
    waiting?.();
    waiting = null;
  };
  const timer = setTimeout(end, LONGEST_MS);
  return () => {
    clearTimeout(timer);
    setTimeout(end, HANDOVER_MS);
  };
}

/** At once, unless somebody holds the session. */
export function endWhenFree(end: () => void): void {
  if (holds.size === 0) end();
  else waiting = end;
}
