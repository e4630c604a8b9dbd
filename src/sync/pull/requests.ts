import { isTroubled, noteAnswer } from "../../backend/api/reach";
import { apiGet, type QueryParams } from "../../backend/api/verbs";
import { readRecord, readWhole } from "../../base/reading";
import { withTimeout } from "../../base/withTimeout";
import type { BoundTerminal } from "../../session/binding";
import { onSessionEnd } from "../../session/listeners";
import { isLoggedIn } from "../../session/session";

const REQUEST_MS = 30_000;

type Question = {
  path: string;
  params: QueryParams;
  /** In whose name the whole pull asks, even when the device becomes another terminal meanwhile. */
  terminal: BoundTerminal;
  /** What an error status comes to. */
  refusal: (status: number) => Error;
};

type Times = {
  /** Just before the question, so that a change made while it was answered comes with the next pull. */
  askedAt: string;
  /** The same by the device's own clock: what has changed here since then is newer than the answer. */
  begunAt: string;
};

export async function ask({
  path,
  params,
  terminal,
  refusal,
}: Question): Promise<Times & { body: unknown }> {
  // Whoever the pull was for has signed out, and the backend would refuse it.
  const refuseWith = (status: number) => Object.assign(refusal(status), { status });
  if (!isLoggedIn()) throw refuseWith(401);
  const request = new AbortController();
  const stop = onSessionEnd(() => request.abort());
  const begun = Date.now();
  const answer = async () => {
    const response = await apiGet(path, params, { terminal, signal: request.signal });
    const askedAt = timeOfQuestion(begun, response.headers.get("Date"));
    if (!response.ok) throw refuseWith(response.status);
    const body: unknown = await response.json();
    noteAnswer();
    return { body, askedAt, begunAt: new Date(begun).toISOString() };
  };
  try {
    return await withTimeout(answer(), REQUEST_MS);
  } finally {
    stop();
    request.abort();
  }
}

/**
 * By the backend's clock where the device's runs ahead: the next pull asks for what has changed since, and
 * from a time that the backend hasn't reached yet it would miss changes for good.
 */
function timeOfQuestion(begun: number, date: string | null): string {
  const there = Date.parse(date ?? "") - (Date.now() - begun);
  // The answer tells its time in whole seconds.
  const isAhead = begun > there + 1000;
  return new Date(isAhead ? there : begun).toISOString();
}

/** What a question has brought. `isWhole`: the next one may begin where this one has ended. */
type Brought = {
  rows: readonly unknown[];
  isWhole: boolean;
  /** No longer answer would bring more: all that the backend has counted is there, or it fails right now. */
  isEnd?: boolean;
  /** Why the rest hasn't come. */
  failure?: unknown;
};

/**
 * An answer as long as the limit has probably been cut, so the question is put again with twice the
 * limit until it isn't. When that fails, the answer before it serves. `askForRest`: what follows an answer
 * that is the longest to be had.
 */
export async function askForAll<T extends Brought>(
  firstLimit: number,
  askWith: (limit: number) => Promise<T>,
  askForRest = async (longest: T) => longest,
): Promise<T> {
  let limit = firstLimit;
  let answer = await askWith(limit);
  while (answer.rows.length === limit && !answer.isEnd) {
    limit *= 2;
    const longer = await askWith(limit).catch((error) => (isRefusal(error) ? answer : null));
    if (!longer?.isWhole) return { ...answer, isWhole: false };
    // Some backends fall back to their usual limit when they are asked for more than they like.
    if (longer.rows.length <= answer.rows.length) return askForRest(answer);
    answer = longer;
  }
  return answer;
}

export type Page = Brought &
  Times & {
    /** What the backend says of the whole list; 0 where it doesn't. */
    totalRecords: number;
    pageCount: number;
  };

/**
 * Asks for all pages that the backend has. When a later one fails, those before it serve. `uncounted`: the first
 * page of a backend that doesn't say how many there are, so each full one may have another after it.
 */
export async function askForPages(
  askFor: (page: number) => Promise<Page>,
  keyOf: (row: unknown) => string,
  uncounted?: Page,
): Promise<Page> {
  const first = uncounted ?? (await askFor(1));
  const rows = [...first.rows];
  const known = new Set(rows.map(keyOf));
  const countPages = ({ pageCount, totalRecords }: Page) =>
    pageCount || Math.ceil(totalRecords / (first.rows.length || 1));
  let { isWhole } = first;
  let last = first;
  const hasNext = (page: number) =>
    uncounted ? last.rows.length === uncounted.rows.length : page <= countPages(last);
  for (let page = 2; hasNext(page); page++) {
    let next: Page;
    try {
      next = await askFor(page);
    } catch (failure) {
      if (uncounted && isRefusal(failure)) break;
      return { ...first, rows, isWhole: false, isEnd: true, failure };
    }
    const added = next.rows.filter((row) => !known.has(keyOf(row)));
    // It knows no pages, or this was the last.
    if (uncounted && added.length === 0) break;
    // Some backends know no pages, and answer as before.
    if (added.length === 0 && page === 2) return first;
    // Rows that have moved between two questions come twice, or make way for others that then don't come at all.
    const hasMoved = added.length < next.rows.length || next.totalRecords < last.totalRecords;
    isWhole &&= next.isWhole && !hasMoved;
    // Others hand out their last page for ever.
    if (added.length === 0) break;
    rows.push(...next.rows);
    for (const row of added) known.add(keyOf(row));
    last = next;
  }
  const isEnd = last.totalRecords > 0 && rows.length >= last.totalRecords;
  return { ...first, rows, isWhole, isEnd };
}

/** The backend doesn't hand out that much at once. Anything else that goes wrong may go well the next time. */
function isRefusal(error: unknown): boolean {
  const status = readWhole(readRecord(error).status);
  return status > 0 && status !== 401 && !isTroubled(status);
}
