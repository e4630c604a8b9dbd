/**
 * Fetches whole lists from backends that return only a part of a list at once, sometimes without
 * saying so.
 */

import { type JsonRecord, readCount, readRecord, readWhole } from "../../base/reading";
import { isTemporaryFailure } from "./backendReach";

/**
 * The rows that a request has returned. `isWhole`: as far as the answers show, no row is missing,
 * so the next pull only has to fetch what has changed since.
 */
type FetchedRows = {
  rows: readonly unknown[];
  isWhole: boolean;
  /**
   * True if a higher limit isn't worth trying: all rows that the backend has counted are there, or
   * a request has just failed.
   */
  isEnd?: boolean;
  /** The error because of which the remaining rows are missing. */
  failure?: unknown;
};

/**
 * Fetches a list by raising the limit. An answer with exactly `limit` rows was probably cut, so the
 * request is repeated with twice the limit until the answer has fewer rows than the limit. If a
 * repeated request isn't answered completely, returns the answer before it, with `isWhole: false`.
 * `fetchRest`: fetches the remaining rows if the backend refuses a higher limit, or returns no
 * more rows with it.
 */
export async function fetchWithRisingLimit<T extends FetchedRows>(
  firstLimit: number,
  fetchRows: (limit: number) => Promise<T>,
  fetchRest = async (longest: T) => longest,
): Promise<T> {
  let limit = firstLimit;
  let answer = await fetchRows(limit);
  while (answer.rows.length === limit && !answer.isEnd) {
    limit *= 2;
    const longer = await fetchRows(limit).catch((error) => (isRefusal(error) ? answer : null));
    if (!longer?.isWhole) return { ...answer, isWhole: false };
    // Some backends return their usual number of rows if the limit is too high for them.
    if (longer.rows.length <= answer.rows.length) return fetchRest(answer);
    answer = longer;
  }
  return answer;
}

export type ListPage = FetchedRows & {
  /**
   * The number of rows in the whole list. `pageCount`: the number of its pages. Both are 0 if the
   * backend doesn't say.
   */
  totalRecords: number;
  pageCount: number;
};

/**
 * Reads a page of a list. The list may be the whole answer, its `data`, or the `items` in its
 * `data`.
 */
export function readPage(body: unknown): ListPage {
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

export const FIRST_ROW_LIMIT = 200;

/**
 * Fetches all rows of a list, by pages or with higher limits, whichever the backend supports.
 * `keyOf`: returns a text that identifies a row. Rejects if the first request fails. If a later one
 * isn't answered, returns the rows that were fetched before it, with `isWhole: false`.
 */
export function fetchAllRows<P extends ListPage>(
  fetchRows: (limit: number, page: number) => Promise<P>,
  keyOf: (row: JsonRecord) => string,
): Promise<P> {
  const fetchPagesOf = (limit: number, uncounted?: P) =>
    fetchAllPages(
      (page) => fetchRows(limit, page),
      (row) => keyOf(readRecord(row)),
      uncounted,
    );
  return fetchWithRisingLimit(
    FIRST_ROW_LIMIT,
    (limit) => fetchPagesOf(limit),
    (longest) => fetchPagesOf(longest.rows.length, longest),
  );
}

/**
 * Fetches all pages of a list. If a later page fails, returns the rows of the pages before it.
 * `uncounted`: the first page, if the backend doesn't say how many pages there are. In that case
 * the next page is requested after each full one.
 */
async function fetchAllPages<P extends ListPage>(
  fetchPage: (page: number) => Promise<P>,
  keyOf: (row: unknown) => string,
  uncounted?: P,
): Promise<P> {
  const first = uncounted ?? (await fetchPage(1));
  const rows = [...first.rows];
  const seenKeys = new Set(rows.map(keyOf));
  const countPages = ({ pageCount, totalRecords }: ListPage) =>
    pageCount || Math.ceil(totalRecords / (first.rows.length || 1));
  let { isWhole } = first;
  let last = first;
  const hasNext = (page: number) =>
    uncounted ? last.rows.length === uncounted.rows.length : page <= countPages(last);
  for (let page = 2; hasNext(page); page++) {
    let next: P;
    try {
      next = await fetchPage(page);
    } catch (failure) {
      if (uncounted && isRefusal(failure)) break;
      return { ...first, rows, isWhole: false, isEnd: true, failure };
    }
    const added = next.rows.filter((row) => !seenKeys.has(keyOf(row)));
    // The backend doesn't support pages, or the previous page was the last one.
    if (uncounted && added.length === 0) break;
    // Some backends don't support pages and return the first rows again.
    if (added.length === 0 && page === 2) return first;
    // If rows moved to another page between two requests, some come twice and others may be
    // missing.
    const hasMoved = added.length < next.rows.length || next.totalRecords < last.totalRecords;
    isWhole &&= next.isWhole && !hasMoved;
    // Some backends return their last page again for every higher page number.
    if (added.length === 0) break;
    rows.push(...next.rows);
    for (const row of added) seenKeys.add(keyOf(row));
    last = next;
  }
  const isEnd = last.totalRecords > 0 && rows.length >= last.totalRecords;
  return { ...first, rows, isWhole, isEnd };
}

/**
 * Whether the backend refused a request for rows, for instance because the limit was too high.
 * After any other error, the same request may work the next time.
 */
export function isRefusal(error: unknown): boolean {
  const status = readWhole(readRecord(error).status);
  return status > 0 && status !== 401 && !isTemporaryFailure(status);
}
