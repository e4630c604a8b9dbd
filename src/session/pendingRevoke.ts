/*
 * Keeps at most one record of an ended session in a stored value. `markPendingRevoke` replaces
 * whatever is there, and `consumePendingRevoke` hands the record out and empties the store.
 */
import { isRecord, parseJson } from "../base/reading";
import { createStoredValue } from "../base/storedValue";

/**
 * The last ended session, while it still has to be reported to the backend. Earlier ones aren't
 * kept.
 */
export type PendingRevoke = {
  sessionId?: string;
  userId?: string;
  markedAt: string;
  reason?: string;
};

const storedRevoke = createStoredValue<PendingRevoke | null>({
  key: "tamboru.session.pendingRevoke",
  initial: null,
  parse: (text) => {
    const value = parseJson(text);
    // `markedAt` is the only field that each record must have, so a text such as "{}" gives
    // undefined instead of a half-filled record.
    return isRecord(value) && typeof value.markedAt === "string"
      ? (value as PendingRevoke)
      : undefined;
  },
  format: (value) => JSON.stringify(value),
});

export const loadPendingRevoke = storedRevoke.load;
export const getPendingRevoke = storedRevoke.get;
export const clearPendingRevoke = storedRevoke.clear;

export function hasPendingRevoke(): boolean {
  return storedRevoke.get() !== null;
}

export function markPendingRevoke(ended: Omit<PendingRevoke, "markedAt">): void {
  const { sessionId, userId, reason } = ended;
  storedRevoke.set({
    ...(sessionId ? { sessionId } : {}),
    ...(userId ? { userId } : {}),
    markedAt: new Date().toISOString(),
    ...(reason ? { reason } : {}),
  });
}

export function consumePendingRevoke(): PendingRevoke | null {
  const value = storedRevoke.get();
  // Cleared before the caller has done anything with it: a second call gets null, and from here on
  // only the caller holds the record.
  if (value) storedRevoke.clear();
  return value;
}
