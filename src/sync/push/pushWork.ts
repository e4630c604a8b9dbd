import { isAskedLive } from "../../backend/outbox/askedLive";
import {
  fetchPhysicalRows,
  type OutboxRow,
  releaseLocalRows,
} from "../../backend/outbox/changedRows";
import { isBehindCash } from "../../backend/outbox/drawerLine";
import {
  type EntryName,
  isOneOf,
  KR_OP_MOVE_TABLE,
  KR_OP_SETTLE,
  KR_OP_STATUS,
} from "../../backend/outbox/entries";
import { isOfColleague } from "../../backend/outbox/ofColleague";
import { onQueued } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { isBehindNews } from "../../backend/outbox/saleLine";
import { listWaiting } from "../../backend/outbox/waiting";
import { readText } from "../../base/reading";
import { isToday } from "../../base/time/days";

/** What a run has to send, of either queue. */
export type Entry = { row: OutboxRow; item?: undefined } | { item: OutboxItem; row?: undefined };

const sourceOf = ({ row, item }: Entry) => row ?? item;

/** What the log may say of it: nothing that stands in it. */
export function kindOf({ row, item }: Entry): string {
  return row ? row.tableName : readText(item.payload.table || item.payload.op) || item.kind;
}

/** What a run still has to send. */
export type Work = {
  /** What is to be sent next, also what was queued meanwhile for the kitchen. */
  take: () => Entry | undefined;
  /**
   * What was never tried, or else longest ago. Only rows, sales and their payments may go before their turn: a
   * drawer that is closed too early refuses the cash that moved before.
   */
  takeLeastTried: () => Entry | undefined;
  end: () => void;
};

/**
 * Both queues by age. Of the same moment, rows come first. After days without the backend, today's orders go
 * before all of it, also those that are taken while a long run is under way: the kitchen hears of them from there.
 */
export async function beginWork(): Promise<Work> {
  await releaseLocalRows();
  const rows = await fetchPhysicalRows();
  const items = listWaiting();
  const entries: Entry[] = [...rows.map((row) => ({ row })), ...items.map((item) => ({ item }))];
  const byAge = sortByTime(entries, (entry) => sourceOf(entry).createdAt);
  const isFirst = ({ item }: Entry) => item !== undefined && isForKitchen(item);
  const work = [...byAge.filter(isFirst), ...byAge.filter((entry) => !isFirst(entry))];
  const queued: OutboxItem[] = [];
  const end = onQueued((item) => void queued.push(item));
  return {
    take() {
      const item = queued.find(isForKitchen);
      if (!item) return work.shift();
      queued.splice(0, queued.indexOf(item) + 1);
      return { item };
    },
    takeLeastTried() {
      const free = work.filter(({ row, item }) => row ?? isOneOf(["sale", KR_OP_SETTLE], item));
      const [entry] = sortByTime(free, (each) => sourceOf(each).triedAt);
      if (entry) work.splice(work.indexOf(entry), 1);
      return entry;
    },
    end,
  };
}

/** What cooks and guests are waiting to see. A dish that has moved is told before it is sold at its new table. */
export const FOR_KITCHEN: readonly EntryName[] = [
  "sale",
  KR_OP_STATUS,
  KR_OP_MOVE_TABLE,
  "move-items",
  "move-table",
];

const isForKitchen = (item: OutboxItem): boolean =>
  isOneOf(FOR_KITCHEN, item) && isToday(item.createdAt);

/**
 * Whether an item isn't to be sent now: somebody is asking the backend about it, something that happened before
 * has to be told first, or it is about the hours of a colleague, who must be signed in for it.
 */
export async function mustWait(item: OutboxItem): Promise<boolean> {
  return (
    isAskedLive(item.id) || isOfColleague(item) || isBehindNews(item) || (await isBehindCash(item))
  );
}

/** Those without a time come first. */
function sortByTime(entries: Entry[], timeOf: (entry: Entry) => string | null | undefined) {
  const compare = (a: string, b: string) => Number(a > b) - Number(a < b);
  return entries.sort((a, b) => compare(timeOf(a) ?? "", timeOf(b) ?? ""));
}
