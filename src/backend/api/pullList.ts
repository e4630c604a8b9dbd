import { type JsonRecord, readRecord } from "../../base/reading";
import type { ClassifiedAnswer } from "./classifyAnswer";
import { FIRST_ROW_LIMIT, fetchAllRows, isRefusal, type ListPage, readPage } from "./fetchAllRows";
import type { QueryParams } from "./httpRequests";
import { requestWithShortTimeout } from "./requestResult";

/** One of the merchant's lists, as the backend has it now. */
export type PulledList = {
  rows: readonly JsonRecord[];
  /**
   * False if a request for more rows got no answer, or if the list was cut. Even if true, rows may
   * be missing that the backend refuses to return, or that moved to another page between two
   * requests.
   */
  isWhole: boolean;
  /** True if a request for more rows got no answer. The next try may bring them. */
  hasFailed: boolean;
};

type ListRequest = {
  path: string;
  /**
   * The fields that identify a row. If a row doesn't have the first one, all of its fields identify
   * it.
   */
  keys: readonly string[];
  params?: QueryParams;
  ask?: (
    path: string,
    options: { method: "GET"; params: QueryParams },
  ) => Promise<ClassifiedAnswer>;
  /** The highest number of rows to fetch. For lists that grow for years. */
  mostRows?: number;
};

/**
 * Fetches a list with all of its pages, up to `mostRows`. Returns null if the backend refuses the
 * list or doesn't answer. Never rejects.
 */
export async function pullList(request: ListRequest): Promise<PulledList | null> {
  const { keys, mostRows = Number.POSITIVE_INFINITY } = request;
  const keyOf = (row: JsonRecord) =>
    JSON.stringify(keys[0] && row[keys[0]] ? keys.map((key) => row[key]) : row);
  let isCut = false;
  let hasFailed = false;
  const fetchPage = async (limit: number, page: number) => {
    isCut ||= limit * page > mostRows;
    if (isCut) throw new Error("That many rows are enough.");
    try {
      return await requestPage(request, { limit, ...(page > 1 && { page }) });
    } catch (error) {
      // A refusal isn't a failure: some backends refuse a high limit, but return the same rows in
      // pages.
      if (!isRefusal(error)) hasFailed = true;
      throw error;
    }
  };
  const list = await fetchAllRows(fetchPage, keyOf).catch(() => null);
  if (!list) return null;
  // A row that moved to the next page between two requests has come twice.
  const rows = new Map(list.rows.map(readRecord).map((row) => [keyOf(row), row]));
  const isWhole = !isCut && !hasFailed && list.failure === undefined;
  return { rows: [...rows.values()], isWhole, hasFailed };
}

/** Like `pullList`, but fetches only the first rows of the list, with a single request. */
export async function pullFirstRows(request: ListRequest): Promise<PulledList | null> {
  const page = await requestPage(request).catch(() => null);
  if (!page) return null;
  const { rows, totalRecords, pageCount } = page;
  const isCut = pageCount > 1 || totalRecords > rows.length || rows.length >= FIRST_ROW_LIMIT;
  return { rows: rows.map(readRecord), isWhole: !isCut, hasFailed: false };
}

async function requestPage(
  { path, params, ask = requestWithShortTimeout }: ListRequest,
  pageParams: QueryParams = {},
): Promise<ListPage> {
  const answer = await ask(path, { method: "GET", params: { ...params, ...pageParams } });
  if (answer.is !== "taken") {
    throw Object.assign(new Error("The list can't be had."), { status: answer.status });
  }
  // Some backends send no list at all if it is empty. That counts as a whole list.
  return { ...readPage({ data: answer.data }), isWhole: true };
}
