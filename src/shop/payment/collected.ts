/**
 * Stores what was taken for a bill before its payment is booked, such as cash, a card payment or a
 * voucher. It is stored under the order's number until the payment is booked or given up. If the
 * app ends before that, the pay screen later asks only for the rest.
 */

import { logAndReturn } from "../../base/failures";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import {
  isRecord,
  type JsonRecord,
  readList,
  readOptionalNumber,
  readRecord,
} from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";
import { getGroupPaid } from "../sales/groupPaid";
import type { PayEntries } from "./calculatePayAmounts";
import type { PayBill } from "./payBill";
import { addSplit, cashOfSplits, type SplitTender } from "./splitTenders";

const KEY = "tamboru.payment.collected";
/**
 * How many other orders stay stored when one is added. Those that were changed least recently are
 * deleted.
 */
const MAX_OTHER_ORDERS = 50;

/**
 * A bill that is opened for payment. `collected`: what was already taken for it, for example before
 * the app ended.
 */
export type PayBillWithCollected = PayBill & { collected?: PayEntries | null };

/**
 * The numbers of the orders for which something may be stored. Orders that this run of the app has
 * neither stored nor loaded are missing.
 */
const storedSalesNums = new Set<string>();

const isEmpty = ({ voucher, tipChoice, tenders }: PayEntries) =>
  !voucher && tipChoice === "none" && tenders.length === 0;

/**
 * Stores what was entered for an order on the pay screen, or deletes it if nothing is entered any
 * more. Does nothing for an order without a number. Never rejects: the payment goes on without it.
 */
export function storeCollected(salesNum: string, state: PayEntries): Promise<void> {
  return storeOrDelete(salesNum, isEmpty(state) ? undefined : state);
}

/**
 * Deletes what `storeCollected` has stored for an order. Does nothing if this run of the app has
 * neither stored nor loaded it.
 */
export const deleteCollected = (salesNum: string) => storeOrDelete(salesNum);

/**
 * Records that a payment is about to be booked. `paidBefore`: what was paid of the sale until now.
 * If the app ends right after the booking, `loadCollected` uses this to see that the stored cash is
 * booked. Otherwise the cash would count again for the next guest.
 */
export async function markAsBeingBooked(salesNum: string, paidBefore: number): Promise<void> {
  if (!storedSalesNums.has(salesNum)) return;
  await updateJSON<unknown>(KEY, {}, (stored) => {
    const all = readRecord(stored);
    const state = all[salesNum];
    return isRecord(state) ? { ...all, [salesNum]: { ...state, paidBefore } } : all;
  }).catch(logAndReturn("store which payment is being booked"));
}

async function storeOrDelete(salesNum: string, state?: PayEntries): Promise<void> {
  if (salesNum === "") return;
  if (state) storedSalesNums.add(salesNum);
  else if (!storedSalesNums.delete(salesNum)) return;
  await updateJSON<unknown>(KEY, {}, (stored) => {
    const { [salesNum]: _former, ...others } = readRecord(stored);
    const latest = Object.entries(others).slice(-MAX_OTHER_ORDERS);
    return Object.fromEntries(state ? [...latest, [salesNum, state]] : latest);
  }).catch(logAndReturn("store the collected payments"));
}

/**
 * Loads what was taken for an order. Returns null if nothing is stored, if it can't be read, or if
 * it has been booked meanwhile.
 */
export async function loadCollected(salesNum: string): Promise<PayEntries | null> {
  if (salesNum === "") return null;
  const all = readRecord(await getJSON<JsonRecord>(KEY).catch(() => null));
  const stored = all[salesNum];
  if (!isRecord(stored)) return null;
  storedSalesNums.add(salesNum);
  const { paidBefore, ...state } = stored;
  const before = readOptionalNumber(paidBefore);
  if (before !== null && (await getGroupPaid(salesNum)).paidTotal > before) return null;
  // The stored ids are from an earlier run of the app and may be taken, so each tender gets a new
  // one.
  const tenders = (readList(state.tenders) as SplitTender[]).reduce(addSplit, []);
  return { ...(state as PayEntries), tenders };
}

/**
 * Moves the payments that were taken for one order to another. The tip and the voucher of `from`
 * are only moved if nothing was stored for `to`. Call it when all dishes of `from` have moved to
 * `to`.
 */
export async function joinCollected(from: string, to: string): Promise<void> {
  const moved = await loadCollected(from);
  if (!moved || to === "") return;
  const existing = await loadCollected(to);
  const joined = existing && { ...existing, tenders: [...existing.tenders, ...moved.tenders] };
  await storeCollected(to, joined ?? moved);
  await deleteCollected(from);
}

/**
 * The message that tells the cashier how much cash to give back if the payment is given up. Empty
 * if no cash was taken.
 */
export function cashToReturnText(collected: Pick<PayEntries, "tenders"> | null): string {
  const cash = cashOfSplits(collected?.tenders ?? []);
  return cash > 0 ? fillPlaceholders(tr("pay_cash_back"), { s: rp(cash) }) : "";
}
