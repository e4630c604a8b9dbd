/**
 * Makes sure that the entries of one sale are sent in the right sequence. If the backend got a void
 * before the payment, it would keep a wrong total for good. The same goes for entries that set the
 * same value one after the other, such as the status of an order: the backend keeps the one that it
 * gets last. Other entries aren't held up.
 */

import {
  type EntryName,
  hasEntryName,
  isSale,
  KR_OP_CANCEL,
  KR_OP_MOVE_TABLE,
  KR_OP_REFUND,
  KR_OP_SETTLE,
  KR_OP_STATUS,
  KR_OP_VOID,
  salesNumOf,
  W1_OP_CLOCK_IN,
  W1_OP_CLOCK_OUT,
} from "./entries";
import { canStillBeSent } from "./failedTries";
import { isUnsent, listItemsOfSale } from "./outbox";
import type { OutboxItem } from "./outboxItem";
import { listUnsentItems } from "./unsentItems";

/** The entries whose sequence matters: the sale, its payment and their changes. */
const SALE_ENTRY_NAMES: readonly EntryName[] = [
  "sale",
  "order-change",
  KR_OP_SETTLE,
  KR_OP_CANCEL,
  KR_OP_VOID,
  KR_OP_REFUND,
];

/**
 * Names the values that an entry sets in the backend, such as the status of an order. Entries that
 * set the same value must arrive in sequence. Returns an empty list for most entries.
 *
 * `move-table` isn't included: it only names the two tables, so an earlier one may be about other
 * guests. The new table of each order is also in an entry of its own (`KR_OP_MOVE_TABLE`).
 */
export function listSetValues({ payload }: OutboxItem): string[] {
  const { op, serverId, userId = "", fromSalesNum, toSalesNum } = payload;
  switch (op) {
    case KR_OP_STATUS:
      return [`status of order ${serverId}`];
    case KR_OP_MOVE_TABLE:
      return [`table of order ${serverId}`];
    case "move-items":
      return [`dishes of sale ${fromSalesNum}`, `dishes of sale ${toSalesNum}`];
    case W1_OP_CLOCK_IN:
    case W1_OP_CLOCK_OUT:
      return [`working hours of user ${userId}`];
    default:
      return [];
  }
}

/**
 * Whether an earlier entry must be sent first. Check this for every way of sending, also for
 * requests that bypass the queue.
 */
export const mustFollowEarlierEntry = (item: OutboxItem): boolean =>
  listEarlierEntries(item).some((earlier) => mustBeSentBefore(earlier, item));

/**
 * Whether the entry has to wait for a sale that was refused or keeps failing, or for a payment that
 * keeps failing. The entry may then never be sent.
 */
export const isBlockedByRefusal = (item: OutboxItem): boolean =>
  listEarlierEntries(item).some((earlier) => isAwaited(earlier) && !canStillBeSent(earlier));

/** Whether earlier entries of this sale must be sent before a new one. */
export const hasUnsentEntriesOfSale = (salesNum: string): boolean =>
  listUnsentEntries(salesNum).some(isAwaited);

/** Returns the unsent entries that should arrive before this one. */
export function listEarlierEntries(item: OutboxItem): OutboxItem[] {
  if (isSale(item)) return [];
  const entries = hasEntryName(SALE_ENTRY_NAMES, item)
    ? listUnsentEntries(salesNumOf(item.payload))
    : listEntriesForSameValues(item);
  const position = entries.indexOf(item);
  return position < 0 ? entries : entries.slice(0, position);
}

function listEntriesForSameValues(item: OutboxItem): OutboxItem[] {
  const values = listSetValues(item);
  if (values.length === 0) return [];
  return listUnsentItems().filter((each) =>
    listSetValues(each).some((value) => values.includes(value)),
  );
}

/**
 * Returns the unsent entries of a sale in the sequence in which they must be sent. That is the
 * sequence of the outbox, except that the sale comes first, followed by a payment that was made
 * with it.
 */
function listUnsentEntries(salesNum: string): OutboxItem[] {
  if (salesNum === "") return [];
  const rank = (item: OutboxItem) => (isSale(item) ? 0 : item.payload.isWithSale ? 1 : 2);
  return listItemsOfSale(salesNum)
    .filter((item) => isUnsent(item) && hasEntryName(SALE_ENTRY_NAMES, item))
    .sort((a, b) => rank(a) - rank(b));
}

const mustBeSentBefore = (earlier: OutboxItem, item: OutboxItem) =>
  isAwaited(earlier) && !isSameVoid(earlier, item);

/**
 * Whether later entries must wait for this one. They always wait for the sale itself. They wait for
 * its payment unless the backend has refused the payment. Any other entry holds them up only until
 * it is refused or keeps failing.
 */
const isAwaited = (item: OutboxItem) =>
  isSale(item) || (hasEntryName([KR_OP_SETTLE], item) ? !item.isRefused : canStillBeSent(item));

/**
 * Whether both entries report the void of the same whole sale. The backend gets two entries for
 * such a void, and accepts them in any sequence.
 */
const isSameVoid = ({ payload }: OutboxItem, { payload: { ofVoid } }: OutboxItem) =>
  ofVoid === true && payload.action === "void" && payload.voidLines === undefined;
