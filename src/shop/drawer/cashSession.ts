/**
 * Stores which cash sessions of the backend concern this till. Their ids are whole numbers above 0,
 * stored as text, each with the key of its drawer. Ids of other drawers are ignored.
 */

import { W1_OP_CASH_APPROVE } from "../../backend/outbox/entries";
import { whenRestored } from "../../backend/outbox/outbox";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { createListeners } from "../../base/listeners";
import { parseJson, readOptionalNumber, readRecord, readText } from "../../base/reading";
import { createStoredValue } from "../../base/storedValue";
import { currentDrawerKey, isCurrentDrawer } from "./drawerKey";

export function isServerSessionId(value: unknown): boolean {
  return /^[1-9]\d*$/.test(readText(value).trim());
}

/**
 * A stored session id. `place`: the key of its drawer (see `drawerKeyOf`). Ids that an earlier
 * version of the app has stored have no `place`, and count for any drawer.
 */
type Kept = { id: string; place?: string };

const NONE: Kept = { id: "" };

function readKept(stored: unknown): Kept | undefined {
  const { id = stored, place } = readRecord(stored);
  if (!isServerSessionId(id)) return undefined;
  return { id: readText(id).trim(), ...(place !== undefined && { place: readText(place) }) };
}

const isOfCurrentDrawer = ({ place }: Kept) => place === undefined || isCurrentDrawer(place);

const open = createStoredValue<Kept>({
  key: "tamboru.be.cashSessionId",
  initial: NONE,
  parse: (text) => readKept(parseJson(text)),
  format: (value) => (value.id ? JSON.stringify(value) : ""),
});

/**
 * The cash session to which new payments and cash movements belong. Null if this device has none:
 * even an open shift has no cash session until the backend has answered.
 */
export async function getCashSessionId(): Promise<string | null> {
  await open.load();
  const kept = open.get();
  return kept.id && isOfCurrentDrawer(kept) ? kept.id : null;
}

/**
 * Stores the cash session of the open shift. Does nothing if the value isn't an id of the backend.
 */
export async function setCashSessionId(id: string | number): Promise<void> {
  if (isServerSessionId(id)) await open.set({ id: readText(id).trim(), place: currentDrawerKey() });
}

/**
 * Deletes the stored cash session. With `id`, it is only deleted if it is that session, because a
 * new one may have been stored meanwhile.
 */
export async function clearCashSessionId(id?: string): Promise<void> {
  if (id !== undefined) {
    await open.load();
    if (open.get().id !== id) return;
  }
  await open.set(NONE);
}

/**
 * A closed session whose cash count a manager must approve. `expected`: the cash that the backend
 * expected in the drawer, if it said so.
 */
type Review = Kept & { expected?: number };

/** Earlier versions of the app stored one session, not a list. */
function readReviews(text: string): Review[] {
  const stored = parseJson(text);
  return (Array.isArray(stored) ? stored : [stored]).flatMap((each) => {
    const expected = readOptionalNumber(readRecord(each).expected);
    const kept = readKept(each);
    return kept ? [{ ...kept, ...(expected !== null && { expected }) }] : [];
  });
}

/**
 * The closed sessions whose cash counts a manager must approve: the oldest first, postponed ones
 * last.
 */
const reviews = createStoredValue<Review[]>({
  key: "tamboru.be.pendingReviewSid",
  initial: [],
  parse: readReviews,
  format: (list) => (list.length > 0 ? JSON.stringify(list) : ""),
});
const reviewListeners = createListeners();
export const subscribePendingReview = reviewListeners.subscribe;

async function changeReviews(change: (list: Review[]) => Review[]): Promise<void> {
  const stored = reviews.update(change);
  reviewListeners.notify();
  await stored;
}

async function listReviewsHere(): Promise<Review[]> {
  await reviews.load();
  return reviews.get().filter(isOfCurrentDrawer);
}

/**
 * The session whose cash count a manager must approve next; null if there is none. Sessions whose
 * approval is queued for the backend come last.
 */
export async function getPendingReviewSid(): Promise<string | null> {
  await whenRestored();
  const ids = (await listReviewsHere()).map(({ id }) => id);
  const approvals = findUnsentItems(W1_OP_CASH_APPROVE).filter(({ isRefused }) => !isRefused);
  const approved = approvals.map(({ payload }) => payload.serverSessionId);
  return ids.find((id) => !approved.includes(id)) ?? ids[0] ?? null;
}

/**
 * The cash that the backend expected in the drawer of a session whose count still has to be
 * approved. Undefined if it isn't known.
 */
export async function findExpectedCash(sessionId: string): Promise<number | undefined> {
  return (await listReviewsHere()).find(({ id }) => id === sessionId)?.expected;
}

/**
 * Adds a closed session whose cash count a manager must approve. Does nothing if the value isn't an
 * id of the backend.
 */
export async function setPendingReviewSid(id: string | number, expected?: number): Promise<void> {
  if (!isServerSessionId(id)) return;
  const review = { id: readText(id).trim(), place: currentDrawerKey(), expected };
  await changeReviews((list) =>
    list.some((each) => each.id === review.id && isOfCurrentDrawer(each))
      ? list
      : [...list, review],
  );
}

/**
 * Moves a session to the end of those that a manager must approve. Call it when the backend refuses
 * its approval, so that the other sessions can be approved.
 */
export async function postponeReview(id: string): Promise<void> {
  const isIt = (each: Review) => each.id === id && isOfCurrentDrawer(each);
  await changeReviews((list) => [...list.filter((each) => !isIt(each)), ...list.filter(isIt)]);
}

/**
 * Removes a session from the list of those that a manager must approve. Without an id, removes all.
 */
export async function clearPendingReviewSid(id?: string): Promise<void> {
  await changeReviews((list) =>
    id === undefined ? [] : list.filter((each) => each.id !== id || !isOfCurrentDrawer(each)),
  );
}
