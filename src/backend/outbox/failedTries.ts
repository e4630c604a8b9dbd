import { getSessionToken } from "../../session/session";
import { getAnswerCount } from "../api/backendReach";
import { entryNameOf } from "./entries";
import type { OutboxItem } from "./outboxItem";

/**
 * After how many failures an entry no longer holds up the entries behind it in the queue. It stays
 * in the queue, and later entries of a sale still wait for the sale and its payment. A failure only
 * counts if the backend could be reached since the entry's previous failure. If the backend refused
 * the session, the failure only counts if the backend has accepted a session since. If other
 * entries of its kind fail as often, that has the same effect. The number of failures isn't stored,
 * so it begins again when the app starts.
 */
const MAX_TRIES = 3;

/**
 * Failures within this time count as one, because each sale starts a push, and many sales may
 * follow each other quickly. This is an object so that tests can change it.
 */
export const retryTiming = { betweenTriesMs: 60_000 };

/**
 * How much a try without an answer counts. A try that was answered with a server error counts 1. A
 * missing answer counts less, because a bad connection can lose any request.
 */
const UNANSWERED_WEIGHT = 0.25;

type FailedTries = { tries: number; answers: number; at: number; id: string; byOthers: number };

/**
 * The failures by entry, and by kind of entry. `at`: when a failure was last counted. `answers`:
 * how many answers the backend had given by then. `id`: the first entry that failed. `byOthers`:
 * the failures of other entries than the first. If only one entry fails, its kind doesn't count as
 * failing.
 */
const failures = new Map<string, FailedTries>();

/** The id of an entry, and its kind. */
type FailureKeys = readonly [id: string, kind: string];

/**
 * Counts a failed try to send an entry. Not every failure counts (see `MAX_TRIES`). `isSilent`:
 * there was no answer, not even a server error. `lastGoodAnswer`: the number of the backend's last
 * answer that shows that another try may succeed. The failure only counts if there was such an
 * answer since the last counted one.
 */
export function countFailedTry(keys: FailureKeys, isSilent: boolean, lastGoodAnswer: number): void {
  // Without a session, most requests fail for that reason alone.
  if (getSessionToken() === "") return;
  const answers = getAnswerCount();
  const [id] = keys;
  for (const key of keys) {
    const last = failures.get(key) ?? { tries: 0, answers: 0, at: 0, id, byOthers: 0 };
    failures.set(key, last);
    if (last.answers >= lastGoodAnswer) continue;
    const weight = isSilent ? UNANSWERED_WEIGHT : 1;
    if (last.id !== id) last.byOthers += weight;
    // `Math.abs` is for a clock that was set back: this counts one failure more, instead of none
    // until the clock reaches the old time.
    if (Math.abs(Date.now() - last.at) < retryTiming.betweenTriesMs) continue;
    last.tries += weight;
    Object.assign(last, { answers, at: Date.now() });
  }
}

export function clearFailedTries(keys: FailureKeys): void {
  for (const key of keys) failures.delete(key);
}

function hasFailedTooOften([id, kind]: FailureKeys): boolean {
  const kindFailures = failures.get(kind);
  const isKindFailing =
    kindFailures && Math.min(kindFailures.tries, kindFailures.byOthers) >= MAX_TRIES;
  return isKindFailing || (failures.get(id)?.tries ?? 0) >= MAX_TRIES;
}

/**
 * Whether it is worth waiting until this item has been sent. False if the backend refused it, or if
 * it or other items of its kind keep failing.
 */
export const canStillBeSent = (item: OutboxItem): boolean =>
  !item.isRefused && !hasFailedTooOften(failureKeysOfItem(item));

export const failureKeysOfItem = (item: OutboxItem): FailureKeys => [item.id, entryNameOf(item)];

type Row = { id: string; tableName: string };
export const failureKeysOfRow = ({ id, tableName }: Row): FailureKeys => [id, tableName];
export const isRowFailing = (row: Row) => hasFailedTooOften(failureKeysOfRow(row));
