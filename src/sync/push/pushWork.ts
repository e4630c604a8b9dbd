import { isAskedLive } from "../../backend/outbox/askedLive";
import {
  fetchPhysicalRows,
  type OutboxRow,
  releaseLocalRows,
} from "../../backend/outbox/changedRows";
import { isBackAheadOfDrawer, isBehindCash } from "../../backend/outbox/drawerLine";
import {
  type EntryName,
  isOneOf,
  isSale,
  KR_OP_MOVE_TABLE,
  KR_OP_SETTLE,
  KR_OP_STATUS,
  nameOf,
  salesNumOf,
} from "../../backend/outbox/entries";
import { isOfColleague } from "../../backend/outbox/ofColleague";
import { onQueued } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { isOnItsWay } from "../../backend/outbox/patience";
import { isBehindNews } from "../../backend/outbox/saleLine";
import { listWaiting } from "../../backend/outbox/waiting";
import { readText } from "../../base/reading";
import { isToday } from "../../base/time/days";
import { pathFor, tablePushPath } from "./mapping/olderRoutes";

/** What a run has to send, of either queue. */
export type Entry = { row: OutboxRow; item?: undefined } | { item: OutboxItem; row?: undefined };

const sourceOf = ({ row, item }: Entry) => row ?? item;

/** What the log may say of it: nothing that stands in it. */
export function kindOf({ row, item }: Entry): string {
  return row ? row.tableName : readText(item.payload.table || item.payload.op) || item.kind;
}

/** What fails there says nothing of the others. */
export function addressOf({ row, item }: Entry): string {
  if (row) return tablePushPath(row.tableName) ?? row.tableName;
  return (isSale(item) ? undefined : pathFor(item.kind, item.payload)) ?? nameOf(item);
}

/** What a run still has to send. */
export type Work = {
  /** What is to be sent next, also what was queued meanwhile for the kitchen. */
  take: () => Entry | undefined;
  /**
   * Something that may tell whether the backend is there, when these addresses have failed: the next for another one,
   * else what was never tried, or longest ago. Of that, only rows, sales and their payments may go before their turn.
   */
  takeOther: (failed: ReadonlySet<string>) => Entry | undefined;
  end: () => void;
};

/**
 * Both queues in their order. After days without the backend, today's orders go before all of it, also those that are
 * taken while a long run is under way: the kitchen hears of them from there. What has a trouble of its own comes last.
 */
export async function beginWork(): Promise<Work> {
  await releaseLocalRows();
  const entries = inOrder(await fetchPhysicalRows(), paidFirst(listWaiting()));
  const rank = ({ item }: Entry) => {
    if (item && !isOnItsWay(item)) return 2;
    return item && isForKitchen(item) ? 0 : 1;
  };
  const work = [0, 1, 2].flatMap((place) => entries.filter((entry) => rank(entry) === place));
  const queued: OutboxItem[] = [];
  const end = onQueued((item) => {
    if (isForKitchen(item)) queued.push(item);
  });
  return {
    take() {
      const item = queued.shift();
      return item ? { item } : work.shift();
    },
    takeOther(failed) {
      const free = work.filter(({ row, item }) => row ?? isOneOf(["sale", KR_OP_SETTLE], item));
      const entry =
        work.find((each) => !failed.has(addressOf(each))) ??
        sortByTime(free, (each) => sourceOf(each).triedAt)[0];
      if (entry) work.splice(work.indexOf(entry), 1);
      return entry;
    },
    end,
  };
}

/** A payment that was taken with its sale is queued once that has been told, and stands before what happened since. */
function paidFirst(items: readonly OutboxItem[]): OutboxItem[] {
  const payments = new Map(
    items.flatMap((item) =>
      item.payload.isWithSale ? [[salesNumOf(item.payload), item] as const] : [],
    ),
  );
  const ordered = items.flatMap((item) => [payments.get(salesNumOf(item.payload)) ?? item, item]);
  return [...new Set(ordered)];
}

/** Each queue keeps its own order, whatever the tablet's clock has said. Of the same moment, rows come first. */
function inOrder(rows: readonly OutboxRow[], items: readonly OutboxItem[]): Entry[] {
  const entries: Entry[] = [];
  let next = 0;
  for (const item of items) {
    for (let row = rows[next]; row && row.createdAt <= item.createdAt; row = rows[next]) {
      entries.push({ row });
      next += 1;
    }
    entries.push({ item });
  }
  return [...entries, ...rows.slice(next).map((row) => ({ row }))];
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
    isAskedLive(item.id) ||
    isOfColleague(item) ||
    isBehindNews(item) ||
    (await isBehindCash(item)) ||
    (await isBackAheadOfDrawer(item))
  );
}

/** Those without a time come first. */
function sortByTime(entries: Entry[], timeOf: (entry: Entry) => string | null | undefined) {
  const compare = (a: string, b: string) => Number(a > b) - Number(a < b);
  return entries.sort((a, b) => compare(timeOf(a) ?? "", timeOf(b) ?? ""));
}
