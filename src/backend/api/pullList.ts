import { type JsonRecord, readRecord } from "../../base/reading";
import { askForList, FIRST_LIMIT, isRefusal, type Page, readPage } from "./pages";
import type { QueryParams } from "./verbs";
import type { Verdict } from "./verdict";
import { askInTime } from "./wire";

/** One of the merchant's lists, for whoever shows it as he has it now. */
export type PulledList = {
  rows: readonly JsonRecord[];
  /** Otherwise the rest couldn't be had: what isn't among the rows may be there all the same. */
  isWhole: boolean;
  /** The rest got no answer, and may come the next time. */
  hasFailed: boolean;
};

type Question = {
  path: string;
  /** The fields that tell one row from another. Where the first is absent, all that a row says does. */
  keys: readonly string[];
  params?: QueryParams;
  ask?: (path: string, options: { method: "GET"; params: QueryParams }) => Promise<Verdict>;
  /** Of a list that grows for years, nobody needs all. */
  mostRows?: number;
};

/** All of its pages; null without an answer. Never fails. */
export async function pullList(question: Question): Promise<PulledList | null> {
  const { keys, mostRows = Number.POSITIVE_INFINITY } = question;
  const keyOf = (row: JsonRecord) =>
    JSON.stringify(keys[0] && row[keys[0]] ? keys.map((key) => row[key]) : row);
  let isCut = false;
  let hasFailed = false;
  const askWith = async (limit: number, page: number) => {
    isCut ||= limit * page > mostRows;
    if (isCut) throw new Error("That many rows are enough.");
    try {
      return await askForPage(question, { limit, ...(page > 1 && { page }) });
    } catch (error) {
      // A merchant may refuse to hand out that much at once, and all the same give it in another way.
      if (!isRefusal(error)) hasFailed = true;
      throw error;
    }
  };
  const list = await askForList(askWith, keyOf).catch(() => null);
  if (!list) return null;
  // A row that has moved to the next page meanwhile has come twice.
  const rows = new Map(list.rows.map(readRecord).map((row) => [keyOf(row), row]));
  const isWhole = !isCut && !hasFailed && list.failure === undefined;
  return { rows: [...rows.values()], isWhole, hasFailed };
}

/** As `pullList`, but its beginning alone: one question, however long the list is. */
export async function pullBeginning(question: Question): Promise<PulledList | null> {
  const page = await askForPage(question).catch(() => null);
  if (!page) return null;
  const { rows, totalRecords, pageCount } = page;
  const isCut = pageCount > 1 || totalRecords > rows.length || rows.length >= FIRST_LIMIT;
  return { rows: rows.map(readRecord), isWhole: !isCut, hasFailed: false };
}

async function askForPage(
  { path, params, ask = askInTime }: Question,
  portion: QueryParams = {},
): Promise<Page> {
  const answer = await ask(path, { method: "GET", params: { ...params, ...portion } });
  if (answer.is !== "taken") {
    throw Object.assign(new Error("The list can't be had."), { status: answer.status });
  }
  // Whoever has nothing may send no list at all.
  return { ...readPage({ data: answer.data }), isWhole: true };
}
