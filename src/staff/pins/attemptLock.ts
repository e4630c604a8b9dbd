/** Five wrong PINs in a row, and for a minute no PIN is looked at. */
export type AttemptLock = {
  /** Whether a PIN may be tried now. After a lock that has run out the count begins anew. */
  isOpen: () => boolean;
  fail: () => void;
  /** Locks at once, however few attempts have failed. */
  lock: () => void;
  reset: () => void;
  attemptsLeft: () => number;
  /** Whole seconds, rounded up; 0 when open. */
  remainingSec: () => number;
};

export type Attempts = {
  failures: number;
  /** In milliseconds since 1970; 0 when open. */
  lockedUntil: number;
};

export const MAX_FAILURES = 5;
const LOCK_MS = 60_000;

export const NO_ATTEMPTS: Attempts = { failures: 0, lockedUntil: 0 };

type Held = { get: () => Attempts; set: (attempts: Attempts) => void };

/** Each kind of attempt has a lock of its own. Without a stored value it is open again after a restart. */
export function createAttemptLock(held: Held = inMemory()): AttemptLock {
  const lock = () => held.set({ failures: MAX_FAILURES, lockedUntil: Date.now() + LOCK_MS });
  const remainingSec = () => {
    // The clock was ahead when it locked, and has been set right since.
    if (held.get().lockedUntil > Date.now() + LOCK_MS) lock();
    return Math.max(0, Math.ceil((held.get().lockedUntil - Date.now()) / 1000));
  };
  const reset = () => held.set(NO_ATTEMPTS);
  return {
    isOpen: () => {
      if (remainingSec() > 0) return false;
      if (held.get().failures >= MAX_FAILURES) reset();
      return true;
    },
    fail: () => {
      const failures = held.get().failures + 1;
      // Attempts that were under way together may all fail.
      if (failures >= MAX_FAILURES) lock();
      else held.set({ failures, lockedUntil: 0 });
    },
    lock,
    reset,
    attemptsLeft: () => Math.max(0, MAX_FAILURES - held.get().failures),
    remainingSec,
  };
}

function inMemory(): Held {
  let attempts = NO_ATTEMPTS;
  return {
    get: () => attempts,
    set: (next) => {
      attempts = next;
    },
  };
}
