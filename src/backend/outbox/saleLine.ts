/**
 * What the merchant hears of one sale, he hears in the order in which it happened: a void that overtakes the
 * payment leaves him with the wrong sum for good. Other sales go on meanwhile.
 */

import {
  type EntryName,
  isOneOf,
  isSale,
  KR_OP_CANCEL,
  KR_OP_REFUND,
  KR_OP_SETTLE,
  KR_OP_VOID,
  salesNumOf,
} from "./entries";
import { isUnsent, listOfSale } from "./outbox";
import type { OutboxItem } from "./outboxItem";
import { isOnItsWay } from "./patience";

/** The order itself, its payment, and whatever changes one of them. */
const NEWS: readonly EntryName[] = [
  "sale",
  "order-change",
  KR_OP_SETTLE,
  KR_OP_CANCEL,
  KR_OP_VOID,
  KR_OP_REFUND,
];

/** Whether something that happened to its sale before must be told first. On every road, also when it is asked live. */
export const isBehindNews = (item: OutboxItem): boolean =>
  listBefore(item).some((earlier) => holds(earlier, item));

/** Whether it waits for a sale or a payment that the merchant doesn't take, maybe for ever. */
export const isBehindRefusal = (item: OutboxItem): boolean =>
  listBefore(item).some((earlier) => isAwaited(earlier) && !isOnItsWay(earlier));

/** Whether anything that happened to a sale must be told before what happens now. */
export const hasNews = (salesNum: string): boolean => listNews(salesNum).some(isAwaited);

function listBefore(item: OutboxItem): OutboxItem[] {
  if (isSale(item) || !isOneOf(NEWS, item)) return [];
  const line = listNews(salesNumOf(item.payload));
  const place = line.indexOf(item);
  return place < 0 ? line : line.slice(0, place);
}

/** The outbox stands in the order in which things happened, but for a payment that was taken with the sale. */
function listNews(salesNum: string): OutboxItem[] {
  if (salesNum === "") return [];
  const rank = (item: OutboxItem) => (isSale(item) ? 0 : item.payload.isWithSale ? 1 : 2);
  return listOfSale(salesNum)
    .filter((item) => isUnsent(item) && isOneOf(NEWS, item))
    .sort((a, b) => rank(a) - rank(b));
}

const holds = (earlier: OutboxItem, item: OutboxItem) =>
  isAwaited(earlier) && !isSameVoid(earlier, item);

/**
 * Without the order nothing can be said of it, and without its payment nothing can go back, unless he refuses that.
 * Anything else may never be taken.
 */
const isAwaited = (item: OutboxItem) =>
  isSale(item) || (isOneOf([KR_OP_SETTLE], item) ? !item.isRefused : isOnItsWay(item));

/** That a whole sale is void is told by two messages, whose order doesn't matter. */
const isSameVoid = ({ payload }: OutboxItem, { payload: { ofVoid } }: OutboxItem) =>
  ofVoid === true && payload.action === "void" && payload.voidLines === undefined;
