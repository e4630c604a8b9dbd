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

const MAX_FAILURES = 5;
const LOCK_MS = 60_000;

type Held = { get: () => number; set: (value: number) => void };

/** Each kind of attempt has a lock of its own. Without stored values it is open again after a restart. */
export function createAttemptLock(
  failures: Held = inMemory(),
  lockedUntil: Held = inMemory(),
): AttemptLock {
  function change(count: number, until: number): void {
    lockedUntil.set(until);
    failures.set(count);
  }
  const lock = () => change(MAX_FAILURES, Date.now() + LOCK_MS);
  const remainingSec = () => {
    // The clock was ahead when it locked, and has been set right since.
    if (lockedUntil.get() > Date.now() + LOCK_MS) lock();
    return Math.max(0, Math.ceil((lockedUntil.get() - Date.now()) / 1000));
  };
  const reset = () => change(0, 0);
  return {
    isOpen: () => {
      if (remainingSec() > 0) return false;
      if (failures.get() >= MAX_FAILURES) reset();
      return true;
    },
    fail: () => {
      const count = failures.get() + 1;
      // Attempts that were under way together may all fail.
      if (count >= MAX_FAILURES) lock();
      else change(count, 0);
    },
    lock,
    reset,
    attemptsLeft: () => Math.max(0, MAX_FAILURES - failures.get()),
    remainingSec,
  };
}

function inMemory(): Held {
  let value = 0;
  return {
    get: () => value,
    set: (next) => {
      value = next;
    },
  };
}
