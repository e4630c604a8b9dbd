import { type JsonRecord, readCount, readList, readRecord, readText } from "../../base/reading";
import {
  type EntryName,
  hasEntryName,
  type ItemNamed,
  KR_OP_SETTLE,
  type PayloadsByName,
  salesNumOf,
} from "./entries";
import {
  isUnsent,
  listItemsOfSale,
  listOutbox,
  pendingCount,
  persistOutbox,
  removeOutboxItem,
  setPayload,
} from "./outbox";
import type { OutboxItem } from "./outboxItem";

/** Returns all unsent items for the server that the device uses. */
export const listUnsentItems = (): OutboxItem[] => listOutbox().filter(isUnsent);

/**
 * Returns the unsent items that have this name, or one of these names, and the values of `about` in
 * their payload.
 */
export function findUnsentItems<Name extends EntryName>(
  names: Name | readonly Name[],
  about: Partial<PayloadsByName[Name]> = {},
): ItemNamed<Name>[] {
  const wanted = Object.entries(about).filter(([, value]) => value !== undefined);
  const isMatch = (item: OutboxItem): item is ItemNamed<Name> =>
    hasEntryName([names].flat() as Name[], item) &&
    wanted.every(([field, value]) => textOf(item.payload[field]) === textOf(value));
  const salesNum = salesNumOf(about as JsonRecord);
  return (salesNum ? listItemsOfSale(salesNum).filter(isUnsent) : listUnsentItems()).filter(
    isMatch,
  );
}

/** Returns a value as text, because earlier versions stored some ids as numbers. */
const textOf = (value: unknown) => readText(value).trim();

/** Changes fields of unsent items. */
export function changeUnsentItems<Item extends OutboxItem>(
  items: readonly Item[],
  change: Partial<Item["payload"]>,
): void {
  for (const item of items) setPayload(item, { ...item.payload, ...change });
  if (items.length > 0) void persistOutbox();
}

/**
 * Removes the queued voids of a sale. Call it if the backend hasn't got the sale yet, and will get
 * it without the voided dishes.
 */
export function removeQueuedVoids(salesNum: string): void {
  for (const { id } of findUnsentItems("order-change", { salesNum, action: "void" }))
    removeOutboxItem(id);
}

/**
 * Returns how many sales are unsent, or have an unsent payment. Refused ones don't count, because
 * they need a person and not the network.
 */
export function countUnsentSales(): number {
  const numbers = findUnsentItems(["sale", KR_OP_SETTLE])
    .filter(({ isRefused }) => !isRefused)
    .map(({ payload }) => salesNumOf(payload));
  return new Set(numbers).size;
}

/**
 * Returns the number of unsent entries that is shown to users. Once a sale has been sent, its
 * payment is queued as an entry of its own. Such payments count half, so that the number falls
 * steadily.
 */
export function countUnsentAsShown(): number {
  const partlySent = findUnsentItems(KR_OP_SETTLE, { isWithSale: true });
  return pendingCount() - Math.floor(partlySent.length / 2);
}

export type RefusedPayment = { salesNum: string; amount: number };

/**
 * Returns the unsent payments that the backend has refused at least once, except those of sales
 * that were voided in one step.
 */
export function listRefusedPayments(): RefusedPayment[] {
  const voids = findUnsentItems("order-change", { action: "void" });
  const wholeVoids = voids.filter(({ payload }) => !("voidLines" in payload));
  // The void of a refused sale stays queued behind that sale.
  const voidedSales = new Set(wholeVoids.map(({ payload }) => salesNumOf(payload)));
  const refused = listUnsentItems().flatMap((item) => refusedPaymentOf(item) ?? []);
  return refused.filter(({ salesNum }) => !voidedSales.has(salesNum));
}

/** Returns the refused payment that the item reports; null if there is none. */
export function refusedPaymentOf(item: OutboxItem): RefusedPayment | null {
  const amount = item.wasRefused && isUnsent(item) ? paidAmountOf(item) : 0;
  return amount > 0 ? { salesNum: salesNumOf(item.payload), amount } : null;
}

function paidAmountOf(item: OutboxItem): number {
  if (hasEntryName([KR_OP_SETTLE], item)) return readCount(item.payload.amountPaid);
  if (!hasEntryName(["sale"], item)) return 0;
  const payments = readList(item.payload.payments).map(readRecord);
  return payments.reduce((sum, { amount }) => sum + readCount(amount), 0);
}
