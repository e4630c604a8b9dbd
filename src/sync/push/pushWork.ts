import { isAskedLive } from "../../backend/outbox/askedLive";
import {
  fetchPhysicalRows,
  type OutboxRow,
  releaseLocalRows,
} from "../../backend/outbox/changedRows";
import {
  isOneOf,
  KR_OP_SETTLE,
  salesNumOf,
  W1_OP_CLOCK_IN,
  W1_OP_CLOCK_OUT,
} from "../../backend/outbox/entries";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { findWaiting, listWaiting } from "../../backend/outbox/waiting";
import { readText } from "../../base/reading";
import { getSessionUser } from "../../session/session";

/** What a run has to send, of either queue. */
export type Entry = { row: OutboxRow; item?: undefined } | { item: OutboxItem; row?: undefined };

const sourceOf = ({ row, item }: Entry) => row ?? item;

/** What the log may say of it: nothing that stands in it. */
export function kindOf({ row, item }: Entry): string {
  return row ? row.tableName : readText(item.payload.table || item.payload.op) || item.kind;
}

/** Both queues by age. Of the same moment, rows come first. */
export async function listWork(): Promise<Entry[]> {
  await releaseLocalRows();
  const rows = await fetchPhysicalRows();
  const items = listWaiting();
  const entries: Entry[] = [...rows.map((row) => ({ row })), ...items.map((item) => ({ item }))];
  return sortByTime(entries, (entry) => sourceOf(entry).createdAt);
}

/**
 * Whether an item isn't to be sent now: somebody is asking the backend about it, it changes a sale that
 * the backend doesn't have yet, or it is about the hours of a colleague, who must be signed in for it.
 */
export function mustWait(item: OutboxItem): boolean {
  if (isAskedLive(item.id) || isOfColleague(item)) return true;
  if (!isOneOf(["order-change"], item)) return false;
  const salesNum = salesNumOf(item.payload);
  return salesNum !== "" && findWaiting("sale", { salesNum }).length > 0;
}

function isOfColleague(item: OutboxItem): boolean {
  if (!isOneOf([W1_OP_CLOCK_IN, W1_OP_CLOCK_OUT], item)) return false;
  const userId = readText(item.payload.userId);
  return userId !== "" && userId !== getSessionUser();
}

/**
 * Takes out of the list what was never tried, or else longest ago. Only rows, sales and their payments
 * may go before their turn: a drawer that is closed too early refuses the cash that moved before.
 */
export function takeLeastTried(work: Entry[]): Entry | undefined {
  const free = work.filter(({ row, item }) => row ?? isOneOf(["sale", KR_OP_SETTLE], item));
  const [entry] = sortByTime(free, (each) => sourceOf(each).triedAt);
  if (entry) work.splice(work.indexOf(entry), 1);
  return entry;
}

/** Those without a time come first. */
function sortByTime(entries: Entry[], timeOf: (entry: Entry) => string | null | undefined) {
  const compare = (a: string, b: string) => Number(a > b) - Number(a < b);
  return entries.sort((a, b) => compare(timeOf(a) ?? "", timeOf(b) ?? ""));
}
