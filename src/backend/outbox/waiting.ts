import { type JsonRecord, readCount, readList, readRecord, readText } from "../../base/reading";
import {
  type Entries,
  type EntryName,
  type ItemOf,
  isOneOf,
  KR_OP_SETTLE,
  salesNumOf,
} from "./entries";
import {
  dropItem,
  isUnsent,
  listOfSale,
  listOutbox,
  pendingCount,
  persistOutbox,
  setPayload,
} from "./outbox";
import type { OutboxItem } from "./outboxItem";

/** Everything that the backend must still hear. */
export const listWaiting = (): OutboxItem[] => listOutbox().filter(isUnsent);

/** What still waits under that name, or one of them, with these values. */
export function findWaiting<Name extends EntryName>(
  names: Name | readonly Name[],
  about: Partial<Entries[Name]> = {},
): ItemOf<Name>[] {
  const wanted = Object.entries(about).filter(([, value]) => value !== undefined);
  const isMeant = (item: OutboxItem): item is ItemOf<Name> =>
    isOneOf([names].flat() as Name[], item) &&
    wanted.every(([field, value]) => textOf(item.payload[field]) === textOf(value));
  const salesNum = salesNumOf(about as JsonRecord);
  return (salesNum ? listOfSale(salesNum).filter(isUnsent) : listWaiting()).filter(isMeant);
}

/** Earlier versions have stored some ids as numbers, and some as text. */
const textOf = (value: unknown) => readText(value).trim();

export function changeWaiting<Item extends OutboxItem>(
  items: readonly Item[],
  change: Partial<Item["payload"]>,
): void {
  for (const item of items) {
    if (item.toldTable !== undefined) item.toldAs = [item.payload, ...(item.toldAs ?? [])];
    setPayload(item, { ...item.payload, ...change });
  }
  if (items.length > 0) void persistOutbox();
}

/** For a sale that is told for the first time, without the dishes that were voided before. */
export function dropVoids(salesNum: string): void {
  for (const { id } of findWaiting("order-change", { salesNum, action: "void" })) dropItem(id);
}

/** Whose money the merchant hasn't heard of. What he has refused waits for people, and not for the network. */
export function countWaitingSales(): number {
  const numbers = findWaiting(["sale", KR_OP_SETTLE])
    .filter(({ isRefused }) => !isRefused)
    .map(({ payload }) => salesNumOf(payload));
  return new Set(numbers).size;
}

/** For people who watch it fall: with its order half of a sale has been told, and the rest with its payment. */
export function countUntold(): number {
  const halfTold = findWaiting(KR_OP_SETTLE, { isWithSale: true });
  return pendingCount() - Math.floor(halfTold.length / 2);
}

export type RefusedMoney = { salesNum: string; amount: number };

/** What guests have paid and the merchant refuses, for as long as they haven't got it back. */
export function listRefusedMoney(): RefusedMoney[] {
  const voids = findWaiting("order-change", { action: "void" });
  const whole = voids.filter(({ payload }) => !("voidLines" in payload));
  // A void waits behind the sale that it takes back.
  const givenBack = new Set(whole.map(({ payload }) => salesNumOf(payload)));
  const refused = listWaiting().flatMap((item) => refusedMoneyOf(item) ?? []);
  return refused.filter(({ salesNum }) => !givenBack.has(salesNum));
}

/** null for anything but a payment that the merchant refuses. */
export function refusedMoneyOf(item: OutboxItem): RefusedMoney | null {
  const amount = item.wasRefused && isUnsent(item) ? takenBy(item) : 0;
  return amount > 0 ? { salesNum: salesNumOf(item.payload), amount } : null;
}

function takenBy(item: OutboxItem): number {
  if (isOneOf([KR_OP_SETTLE], item)) return readCount(item.payload.amountPaid);
  if (!isOneOf(["sale"], item)) return 0;
  const payments = readList(item.payload.payments).map(readRecord);
  return payments.reduce((sum, { amount }) => sum + readCount(amount), 0);
}
