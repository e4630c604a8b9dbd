/**
 * Which of the backend's cash sessions concern this till. Ids are kept as the text of a whole number
 * above 0, and count only where the drawer stands.
 */

import { W1_OP_CASH_APPROVE } from "../../backend/outbox/entries";
import { whenRestored } from "../../backend/outbox/outbox";
import { findWaiting } from "../../backend/outbox/waiting";
import { createListeners } from "../../base/listeners";
import { parseJson, readOptionalNumber, readRecord, readText } from "../../base/reading";
import { createStoredValue } from "../../base/storedValue";
import { isHere, placeHere } from "./place";

export function isServerSessionId(value: unknown): boolean {
  return /^[1-9]\d*$/.test(readText(value).trim());
}

/** Earlier versions kept the id alone, without its place. */
type Kept = { id: string; place?: string };

const NONE: Kept = { id: "" };

function readKept(stored: unknown): Kept | undefined {
  const { id = stored, place } = readRecord(stored);
  if (!isServerSessionId(id)) return undefined;
  return { id: readText(id).trim(), ...(place !== undefined && { place: readText(place) }) };
}

const isKeptHere = ({ place }: Kept) => place === undefined || isHere(place);

const open = createStoredValue<Kept>({
  key: "tamboru.be.cashSessionId",
  initial: NONE,
  parse: (text) => readKept(parseJson(text)),
  format: (value) => (value.id ? JSON.stringify(value) : ""),
});

/** The session of the open shift, into which payments and cash movements go; null without one. */
export async function getCashSessionId(): Promise<string | null> {
  await open.load();
  const kept = open.get();
  return kept.id && isKeptHere(kept) ? kept.id : null;
}

/** Anything but an id of the backend changes nothing. */
export async function setCashSessionId(id: string | number): Promise<void> {
  if (isServerSessionId(id)) await open.set({ id: readText(id).trim(), place: placeHere() });
}

/** Given an id, it forgets that session alone: by now another may have taken its place. */
export async function clearCashSessionId(id?: string): Promise<void> {
  if (id !== undefined) {
    await open.load();
    if (open.get().id !== id) return;
  }
  await open.set(NONE);
}

/** `expected`: what the merchant misses in the drawer, as far as he has said it. */
type Review = Kept & { expected?: number };

/** Earlier versions kept one at a time. */
function readReviews(text: string): Review[] {
  const stored = parseJson(text);
  return (Array.isArray(stored) ? stored : [stored]).flatMap((each) => {
    const expected = readOptionalNumber(readRecord(each).expected);
    const kept = readKept(each);
    return kept ? [{ ...kept, ...(expected !== null && { expected }) }] : [];
  });
}

/** Closed sessions whose counts a manager has to approve, the oldest first. */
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
  return reviews.get().filter(isKeptHere);
}

/**
 * The session whose count a manager has to approve next. One whose approval is on its way to the merchant stays
 * until he has it, and makes way for the others.
 */
export async function getPendingReviewSid(): Promise<string | null> {
  await whenRestored();
  const ids = (await listReviewsHere()).map(({ id }) => id);
  const approvals = findWaiting(W1_OP_CASH_APPROVE).filter(({ isRefused }) => !isRefused);
  const approved = approvals.map(({ payload }) => payload.serverSessionId);
  return ids.find((id) => !approved.includes(id)) ?? ids[0] ?? null;
}

/** undefined where he hasn't said it. */
export async function findExpectedThere(sessionId: string): Promise<number | undefined> {
  return (await listReviewsHere()).find(({ id }) => id === sessionId)?.expected;
}

/** Anything but an id of the backend changes nothing. */
export async function setPendingReviewSid(id: string | number, expected?: number): Promise<void> {
  if (!isServerSessionId(id)) return;
  const review = { id: readText(id).trim(), place: placeHere(), expected };
  await changeReviews((list) =>
    list.some((each) => each.id === review.id && isKeptHere(each)) ? list : [...list, review],
  );
}

/** What the merchant won't have approved keeps no other from the manager. */
export async function postponeReview(id: string): Promise<void> {
  const isIt = (each: Review) => each.id === id && isKeptHere(each);
  await changeReviews((list) => [...list.filter((each) => !isIt(each)), ...list.filter(isIt)]);
}

/** Without an id, all of them. */
export async function clearPendingReviewSid(id?: string): Promise<void> {
  await changeReviews((list) =>
    id === undefined ? [] : list.filter((each) => each.id !== id || !isKeptHere(each)),
  );
}
