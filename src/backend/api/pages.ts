/** Lists that a backend doesn't hand out at once, and may not even say so. */

import { type JsonRecord, readCount, readRecord, readWhole } from "../../base/reading";
import { isTroubled } from "./reach";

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

export type Page = Brought & {
  /** What the backend says of the whole list; 0 where it doesn't. */
  totalRecords: number;
  pageCount: number;
};

/** The list may be the answer itself, its data or the items of that. */
export function readPage(body: unknown): Page {
  const { data } = readRecord(body);
  const list = [body, data, readRecord(data).items].find(Array.isArray);
  const { totalRecords, pageCount } = readRecord(data);
  return {
    rows: list ?? [],
    isWhole: list !== undefined && (list.length > 0 || readRecord(body).success !== false),
    totalRecords: readCount(totalRecords),
    pageCount: readCount(pageCount),
  };
}

export const FIRST_LIMIT = 200;

/** Brings all rows of a list, in whichever portions the backend hands them out. */
export function askForList<P extends Page>(
  askWith: (limit: number, page: number) => Promise<P>,
  keyOf: (row: JsonRecord) => string,
): Promise<P> {
  const askForPagesOf = (limit: number, uncounted?: P) =>
    askForPages(
      (page) => askWith(limit, page),
      (row) => keyOf(readRecord(row)),
      uncounted,
    );
  return askForAll(
    FIRST_LIMIT,
    (limit) => askForPagesOf(limit),
    (longest) => askForPagesOf(longest.rows.length, longest),
  );
}

/**
 * Asks for all pages that the backend has. When a later one fails, those before it serve. `uncounted`: the first
 * page of a backend that doesn't say how many there are, so each full one may have another after it.
 */
async function askForPages<P extends Page>(
  askFor: (page: number) => Promise<P>,
  keyOf: (row: unknown) => string,
  uncounted?: P,
): Promise<P> {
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
    let next: P;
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
export function isRefusal(error: unknown): boolean {
  const status = readWhole(readRecord(error).status);
  return status > 0 && status !== 401 && !isTroubled(status);
}
