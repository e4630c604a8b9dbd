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
type StoredSession = { id: string; place?: string };

const NO_SESSION: StoredSession = { id: "" };

function readStoredSession(stored: unknown): StoredSession | undefined {
  const { id = stored, place } = readRecord(stored);
  if (!isServerSessionId(id)) return undefined;
  return { id: readText(id).trim(), ...(place !== undefined && { place: readText(place) }) };
}

const isOfCurrentDrawer = ({ place }: StoredSession) =>
  place === undefined || isCurrentDrawer(place);

const openSession = createStoredValue<StoredSession>({
  key: "tamboru.be.cashSessionId",
  initial: NO_SESSION,
  parse: (text) => readStoredSession(parseJson(text)),
  format: (value) => (value.id ? JSON.stringify(value) : ""),
});

/**
 * The cash session to which new payments and cash movements belong. Null if this device has none:
 * even an open shift has no cash session until the backend has answered.
 */
export async function getCashSessionId(): Promise<string | null> {
  await openSession.load();
  const session = openSession.get();
  return session.id && isOfCurrentDrawer(session) ? session.id : null;
}

/**
 * Stores the cash session of the open shift. Does nothing if the value isn't an id of the backend.
 */
export async function setCashSessionId(id: string | number): Promise<void> {
  if (isServerSessionId(id))
    await openSession.set({ id: readText(id).trim(), place: currentDrawerKey() });
}

/**
 * Deletes the stored cash session. With `id`, it is only deleted if it is that session, because a
 * new one may have been stored meanwhile.
 */
export async function clearCashSessionId(id?: string): Promise<void> {
  if (id !== undefined) {
    await openSession.load();
    if (openSession.get().id !== id) return;
  }
  await openSession.set(NO_SESSION);
}

/**
 * A closed session whose cash count a manager must approve. `expected`: the cash that the backend
 * expected in the drawer, if it said so.
 */
type Review = StoredSession & { expected?: number };

/** Earlier versions of the app stored one session, not a list. */
function readReviews(text: string): Review[] {
  const stored = parseJson(text);
  return (Array.isArray(stored) ? stored : [stored]).flatMap((each) => {
    const expected = readOptionalNumber(readRecord(each).expected);
    const session = readStoredSession(each);
    return session ? [{ ...session, ...(expected !== null && { expected }) }] : [];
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

async function listReviewsOfDrawer(): Promise<Review[]> {
  await reviews.load();
  return reviews.get().filter(isOfCurrentDrawer);
}

/**
 * The session whose cash count a manager must approve next; null if there is none. Sessions whose
 * approval is queued for the backend come last.
 */
export async function getPendingReviewSid(): Promise<string | null> {
  await whenRestored();
  const ids = (await listReviewsOfDrawer()).map(({ id }) => id);
  const approvals = findUnsentItems(W1_OP_CASH_APPROVE).filter(({ isRefused }) => !isRefused);
  const approved = approvals.map(({ payload }) => payload.serverSessionId);
  return ids.find((id) => !approved.includes(id)) ?? ids[0] ?? null;
}

/**
 * The cash that the backend expected in the drawer of a session whose count still has to be
 * approved. Undefined if it isn't known.
 */
export async function findExpectedCash(sessionId: string): Promise<number | undefined> {
  return (await listReviewsOfDrawer()).find(({ id }) => id === sessionId)?.expected;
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
  const isPostponed = (each: Review) => each.id === id && isOfCurrentDrawer(each);
  await changeReviews((list) => [
    ...list.filter((each) => !isPostponed(each)),
    ...list.filter(isPostponed),
  ]);
}

/**
 * Removes a session from the list of those that a manager must approve. Without an id, removes all.
 */
export async function clearPendingReviewSid(id?: string): Promise<void> {
  await changeReviews((list) =>
    id === undefined ? [] : list.filter((each) => each.id !== id || !isOfCurrentDrawer(each)),
  );
}
