import { readText } from "../../base/reading";
import { createStoredValue } from "../../base/storedValue";

/**
 * Which of the backend's cash sessions concern this till. Ids are kept as the text of a whole number
 * above 0.
 */

export function isServerSessionId(value: unknown): boolean {
  return /^[1-9]\d*$/.test(readText(value).trim());
}

function createSessionPlace(key: string) {
  const place = createStoredValue<string>({
    key,
    initial: "",
    parse: (text) => (isServerSessionId(text) ? text.trim() : undefined),
    format: (id) => id,
  });

  async function get(): Promise<string | null> {
    await place.load();
    return place.get() || null;
  }

  return {
    get,
    /** Anything but an id of the backend changes nothing. */
    async set(id: string | number): Promise<void> {
      if (isServerSessionId(id)) await place.set(readText(id).trim());
    },
    /** Given an id, it forgets that session alone: by now another may have taken its place. */
    async clear(id?: string): Promise<void> {
      if (id !== undefined) {
        await place.load();
        if (place.get() !== id) return;
      }
      await place.set("");
    },
  };
}

const open = createSessionPlace("tamboru.be.cashSessionId");
const underReview = createSessionPlace("tamboru.be.pendingReviewSid");

/** The open session, into which payments and cash movements go; null without one. */
export const getCashSessionId = open.get;
export const setCashSessionId = open.set;
export const clearCashSessionId = open.clear;

/** A closed session whose count a manager has to approve. */
export const getPendingReviewSid = underReview.get;
export const setPendingReviewSid = underReview.set;
export const clearPendingReviewSid = underReview.clear;
