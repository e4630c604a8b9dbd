import { mustOpeningAwaitCash, mustRefundAwaitDrawer } from "../../backend/outbox/cashSendOrder";
import { fetchPhysicalRows, type OutboxRow } from "../../backend/outbox/changedRows";
import { isBeingSentDirectly } from "../../backend/outbox/directSends";
import {
  type EntryName,
  entryNameOf,
  hasEntryName,
  isSale,
  KR_OP_MOVE_TABLE,
  KR_OP_SETTLE,
  KR_OP_STATUS,
  salesNumOf,
} from "../../backend/outbox/entries";
import { canStillBeSent } from "../../backend/outbox/failedTries";
import { isForOtherStaff } from "../../backend/outbox/isForOtherStaff";
import { unqueueLocalRows } from "../../backend/outbox/localRows";
import { onQueued } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { listSetValues, mustFollowEarlierEntry } from "../../backend/outbox/sendOrder";
import { listUnsentItems } from "../../backend/outbox/unsentItems";
import { readText } from "../../base/reading";
import { isToday } from "../../base/time/days";
import { pathFor, tablePushPath } from "./mapping/olderRoutes";

/** An entry of one of the two queues: a changed row, or an item of the outbox. */
export type QueueEntry =
  { row: OutboxRow; item?: undefined } | { item: OutboxItem; row?: undefined };

const rowOrItemOf = ({ row, item }: QueueEntry) => row ?? item;

/** The name of an entry for the log. It must contain none of the entry's data. */
export function entryNameForLog({ row, item }: QueueEntry): string {
  return row ? row.tableName : readText(item.payload.table || item.payload.op) || item.kind;
}

/**
 * Returns a text that stands for the route to which an entry is sent. It isn't always the path. If
 * a route fails, entries for other routes may still succeed.
 */
export function routeKeyOf({ row, item }: QueueEntry): string {
  if (row) return tablePushPath(row.tableName) ?? row.tableName;
  return (isSale(item) ? undefined : pathFor(item.kind, item.payload)) ?? entryNameOf(item);
}

/** The entries that a run still has to send. */
export type WorkList = {
  /**
   * Removes and returns the next entry. Entries for the kitchen that were queued during the run
   * come first, or right after an earlier entry that sets the same value. Other entries that were
   * queued during the run aren't in the list.
   */
  take: () => QueueEntry | undefined;
  /**
   * Removes and returns an entry that can show whether the backend answers at all, after requests
   * to the `failed` routes. This is the next entry for another route. If there is none, it is a
   * row, sale or payment: one that was never tried, or else the one that was tried the longest ago.
   */
  takeOther: (failed: ReadonlySet<string>) => QueueEntry | undefined;
  end: () => void;
};

/**
 * Sorts the outbox and the changed rows into the sequence in which they are sent. Today's entries
 * for the kitchen come first, even after an outage of several days, and including those that are
 * queued during the run. Outbox entries that were refused or keep failing come last.
 */
export async function createWorkList(): Promise<WorkList> {
  await unqueueLocalRows();
  const entries = mergeQueues(await fetchPhysicalRows(), movePaymentsForward(listUnsentItems()));
  const placeByValue = new Map<string, number>();
  const places = entries.map(({ item }) => {
    if (!item) return 1;
    const values = listSetValues(item);
    const ownPlace = canStillBeSent(item) ? (isForKitchen(item) ? 0 : 1) : 2;
    // An entry never comes before an earlier one that sets the same value.
    const place = Math.max(ownPlace, ...values.map((value) => placeByValue.get(value) ?? 0));
    for (const value of values) placeByValue.set(value, place);
    return place;
  });
  const work = [0, 1, 2].flatMap((place) => entries.filter((_, index) => places[index] === place));
  const queued: OutboxItem[] = [];
  const end = onQueued((item) => {
    if (!isForKitchen(item)) return;
    const values = listSetValues(item);
    const earlier = work.findLastIndex((each) => setsOneOf(values, each));
    if (earlier < 0) queued.push(item);
    else work.splice(earlier + 1, 0, { item });
  });
  return {
    take() {
      const item = queued.shift();
      return item ? { item } : work.shift();
    },
    takeOther(failed) {
      const candidates = work.filter(
        ({ row, item }) => row ?? hasEntryName(["sale", KR_OP_SETTLE], item),
      );
      const entry =
        work.find((each) => !failed.has(routeKeyOf(each))) ??
        sortByTime(candidates, (each) => rowOrItemOf(each).triedAt)[0];
      if (entry) work.splice(work.indexOf(entry), 1);
      return entry;
    },
    end,
  };
}

const setsOneOf = (values: readonly string[], { item }: QueueEntry): boolean =>
  item !== undefined && listSetValues(item).some((value) => values.includes(value));

/**
 * Moves the payments that were taken with a sale in front of later changes of that sale. Such a
 * payment is queued only after the backend has the sale, but must be sent before the changes.
 */
function movePaymentsForward(items: readonly OutboxItem[]): OutboxItem[] {
  const payments = new Map(
    items.flatMap((item) =>
      item.payload.isWithSale ? [[salesNumOf(item.payload), item] as const] : [],
    ),
  );
  const ordered = items.flatMap((item) => [payments.get(salesNumOf(item.payload)) ?? item, item]);
  return [...new Set(ordered)];
}

/**
 * Merges the two queues by time. Within each queue the sequence stays as it is, because the
 * tablet's clock may have been changed. If a row and an outbox entry have the same time, the row
 * comes first.
 */
function mergeQueues(rows: readonly OutboxRow[], items: readonly OutboxItem[]): QueueEntry[] {
  const entries: QueueEntry[] = [];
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

/**
 * Entries that the kitchen or the guests are waiting for. Moved dishes are among them, because the
 * move must be sent before these dishes are sold at the new table.
 */
export const KITCHEN_ENTRY_NAMES: readonly EntryName[] = [
  "sale",
  KR_OP_STATUS,
  KR_OP_MOVE_TABLE,
  "move-items",
  "move-table",
];

const isForKitchen = (item: OutboxItem): boolean =>
  hasEntryName(KITCHEN_ENTRY_NAMES, item) && isToday(item.createdAt);

/**
 * Whether an entry can't be sent now, because it is being sent directly, an earlier entry must be
 * sent first, or it is about the working hours of a colleague, who must be signed in for that.
 */
export async function mustStayQueued(item: OutboxItem): Promise<boolean> {
  return (
    isBeingSentDirectly(item.id) ||
    isForOtherStaff(item) ||
    mustFollowEarlierEntry(item) ||
    (await mustOpeningAwaitCash(item)) ||
    (await mustRefundAwaitDrawer(item))
  );
}

/** Sorts the entries by time. Those without a time come first. */
function sortByTime(
  entries: QueueEntry[],
  timeOf: (entry: QueueEntry) => string | null | undefined,
) {
  const compare = (a: string, b: string) => Number(a > b) - Number(a < b);
  return entries.sort((a, b) => compare(timeOf(a) ?? "", timeOf(b) ?? ""));
}
