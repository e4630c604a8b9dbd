/** Counts wrong PINs. After five without a `reset`, no PIN may be tried for a minute. */
export type AttemptLock = {
  /** Whether a PIN may be tried now. Once the lock has ended, this resets the count. */
  isOpen: () => boolean;
  fail: () => void;
  /** Locks immediately, even after fewer than five failures. */
  lock: () => void;
  reset: () => void;
  /** After a lock has ended, this stays 0 until `isOpen` is called. */
  attemptsLeft: () => number;
  /** Seconds until the lock ends, rounded up; 0 if it isn't locked. */
  remainingSec: () => number;
};

export type Attempts = {
  failures: number;
  /**
   * When the lock ends or has ended, in milliseconds since 1970; 0 if there is none, or after a
   * reset.
   */
  lockedUntil: number;
};

export const MAX_FAILURES = 5;
const LOCK_MS = 60_000;

export const NO_ATTEMPTS: Attempts = { failures: 0, lockedUntil: 0 };

type AttemptStorage = { get: () => Attempts; set: (attempts: Attempts) => void };

/**
 * Creates a lock. `storage`: where its count is stored. If omitted, the count is only in memory,
 * and a restart of the app resets it.
 */
export function createAttemptLock(storage: AttemptStorage = createMemoryStorage()): AttemptLock {
  const lock = () => storage.set({ failures: MAX_FAILURES, lockedUntil: Date.now() + LOCK_MS });
  const remainingSec = () => {
    // The clock was ahead when the lock began, and has been corrected since. The lock begins anew,
    // so that it ends in a minute.
    if (storage.get().lockedUntil > Date.now() + LOCK_MS) lock();
    return Math.max(0, Math.ceil((storage.get().lockedUntil - Date.now()) / 1000));
  };
  const reset = () => storage.set(NO_ATTEMPTS);
  return {
    isOpen: () => {
      if (remainingSec() > 0) return false;
      if (storage.get().failures >= MAX_FAILURES) reset();
      return true;
    },
    fail: () => {
      const failures = storage.get().failures + 1;
      // More than five are possible: several attempts may fail at the same time.
      if (failures >= MAX_FAILURES) lock();
      else storage.set({ failures, lockedUntil: 0 });
    },
    lock,
    reset,
    attemptsLeft: () => Math.max(0, MAX_FAILURES - storage.get().failures),
    remainingSec,
  };
}

function createMemoryStorage(): AttemptStorage {
  let attempts = NO_ATTEMPTS;
  return {
    get: () => attempts,
    set: (next) => {
      attempts = next;
    },
  };
}
