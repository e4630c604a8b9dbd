import { isRecord, parseJson, readCount, readRecord } from "../../base/reading";
import { createStoredValue } from "../../base/storedValue";
import { type AttemptLock, type Attempts, createAttemptLock, NO_ATTEMPTS } from "./attemptLock";

type UserLocks = {
  /** Reads the stored locks. Await it before you use one. */
  load: () => Promise<void>;
  of: (userId: string) => AttemptLock;
  /** The locks of all users with a failed attempt. */
  inUse: () => AttemptLock[];
};

/**
 * Creates a separate lock for each user, so that a user's right PIN doesn't reset a colleague's
 * failures. The locks are stored and outlive a restart. `key`: their storage key.
 */
export function createUserLocks(key: string): UserLocks {
  const stored = createStoredValue<ReadonlyMap<string, Attempts>>({
    key,
    initial: new Map(),
    parse: (text) => readAttempts(parseJson(text)),
    format: (attempts) => JSON.stringify(Object.fromEntries(attempts)),
  });
  const saveAttempts = (userId: string, attempts: Attempts) =>
    void stored.update((before) => {
      const after = new Map(before);
      if (attempts.failures === 0) after.delete(userId);
      else after.set(userId, attempts);
      return after;
    });
  const of = (userId: string) =>
    createAttemptLock({
      get: () => stored.get().get(userId) ?? NO_ATTEMPTS,
      set: (attempts) => saveAttempts(userId, attempts),
    });
  return { load: stored.load, of, inUse: () => [...stored.get().keys()].map(of) };
}

function readAttempts(value: unknown): ReadonlyMap<string, Attempts> | undefined {
  if (!isRecord(value)) return undefined;
  return new Map(
    Object.entries(value).map(([userId, entry]) => {
      const { failures, lockedUntil } = readRecord(entry);
      return [userId, { failures: readCount(failures), lockedUntil: readCount(lockedUntil) }];
    }),
  );
}
