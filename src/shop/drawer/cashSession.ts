import { createListeners } from "../../base/listeners";
import { parseJson, readRecord, readText } from "../../base/reading";
import { createStoredValue } from "../../base/storedValue";
import { isHere, placeHere } from "./place";

/**
 * Which of the backend's cash sessions concern this till. Ids are kept as the text of a whole number
 * above 0, and count only where the drawer stands.
 */

export function isServerSessionId(value: unknown): boolean {
  return /^[1-9]\d*$/.test(readText(value).trim());
}

/** Earlier versions kept the id alone, without its place. */
type Kept = { id: string; place?: string };

const NONE: Kept = { id: "" };

function readKept(text: string): Kept | undefined {
  const { id, place } = readRecord(parseJson(text));
  if (isServerSessionId(id)) return { id: readText(id).trim(), place: readText(place) };
  return isServerSessionId(text) ? { id: text.trim() } : undefined;
}

function createSessionPlace(key: string) {
  const kept = createStoredValue<Kept>({
    key,
    initial: NONE,
    parse: readKept,
    format: (value) => (value.id ? JSON.stringify(value) : ""),
  });
  const listeners = createListeners();

  async function get(): Promise<string | null> {
    await kept.load();
    const { id, place } = kept.get();
    return id && (place === undefined || isHere(place)) ? id : null;
  }

  async function keep(value: Kept): Promise<void> {
    const stored = kept.set(value);
    listeners.notify();
    await stored;
  }

  return {
    get,
    subscribe: listeners.subscribe,
    /** Anything but an id of the backend changes nothing. */
    async set(id: string | number): Promise<void> {
      if (isServerSessionId(id)) await keep({ id: readText(id).trim(), place: placeHere() });
    },
    /** Given an id, it forgets that session alone: by now another may have taken its place. */
    async clear(id?: string): Promise<void> {
      if (id !== undefined) {
        await kept.load();
        if (kept.get().id !== id) return;
      }
      await keep(NONE);
    },
  };
}

const open = createSessionPlace("tamboru.be.cashSessionId");
const underReview = createSessionPlace("tamboru.be.pendingReviewSid");

/** The session of the open shift, into which payments and cash movements go; null without one. */
export const getCashSessionId = open.get;
export const setCashSessionId = open.set;
export const clearCashSessionId = open.clear;

/** A closed session whose count a manager has to approve. */
export const getPendingReviewSid = underReview.get;
export const setPendingReviewSid = underReview.set;
export const clearPendingReviewSid = underReview.clear;
export const subscribePendingReview = underReview.subscribe;
