/**
 * What guests have handed over for a bill that isn't paid yet: cash, a tip, a voucher. It is kept with the order's
 * number until the payment is booked or given up, so that an app that ended meanwhile asks for the rest alone.
 */

import { noteFailure } from "../../base/failures";
import { fill } from "../../base/i18n/fill";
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
import type { PayState } from "./payAmounts";
import type { PayBill } from "./payBill";
import { addSplit, cashOfSplits, type SplitTender } from "./splitTenders";

const KEY = "tamboru.payment.collected";
/** More payments than these are never begun at once. */
const KEPT = 50;

/** With what had been taken for it when the app ended. */
export type OpenedBill = PayBill & { collected?: PayState | null };

/** The numbers of which something is kept, as far as this run of the app has asked. */
const known = new Set<string>();

const isEmpty = ({ voucher, tipChoice, tenders }: PayState) =>
  !voucher && tipChoice === "none" && tenders.length === 0;

/** Never fails: the payment goes on without it. */
export function keepCollected(salesNum: string, state: PayState): Promise<void> {
  return change(salesNum, isEmpty(state) ? undefined : state);
}

export const forgetCollected = (salesNum: string) => change(salesNum);

/**
 * To be called before a payment is booked, with what the sale had been paid until then: an app that ends right after the
 * booking has forgotten nothing yet, and would count the same cash for the next guest, too.
 */
export async function noteBooking(salesNum: string, paidBefore: number): Promise<void> {
  if (!known.has(salesNum)) return;
  await updateJSON<unknown>(KEY, {}, (stored) => {
    const all = readRecord(stored);
    const state = all[salesNum];
    return isRecord(state) ? { ...all, [salesNum]: { ...state, paidBefore } } : all;
  }).catch(noteFailure("note what is being booked"));
}

async function change(salesNum: string, state?: PayState): Promise<void> {
  if (salesNum === "") return;
  if (state) known.add(salesNum);
  else if (!known.delete(salesNum)) return;
  await updateJSON<unknown>(KEY, {}, (stored) => {
    const { [salesNum]: _former, ...others } = readRecord(stored);
    const latest = Object.entries(others).slice(-KEPT);
    return Object.fromEntries(state ? [...latest, [salesNum, state]] : latest);
  }).catch(noteFailure("keep what was collected"));
}

/** null for a bill of which nothing is known. */
export async function loadCollected(salesNum: string): Promise<PayState | null> {
  if (salesNum === "") return null;
  const all = readRecord(await getJSON<JsonRecord>(KEY).catch(() => null));
  const stored = all[salesNum];
  if (!isRecord(stored)) return null;
  known.add(salesNum);
  const { paidBefore, ...state } = stored;
  const before = readOptionalNumber(paidBefore);
  if (before !== null && (await getGroupPaid(salesNum)).paidTotal > before) return null;
  // Their names are those of another run of the app.
  const tenders = (readList(state.tenders) as SplitTender[]).reduce(addSplit, []);
  return { ...(state as PayState), tenders };
}

/** The order has gone into another one, and what was handed over for it goes along. */
export async function joinCollected(from: string, to: string): Promise<void> {
  const left = await loadCollected(from);
  if (!left || to === "") return;
  const there = await loadCollected(to);
  const joined = there && { ...there, tenders: [...there.tenders, ...left.tenders] };
  await keepCollected(to, joined ?? left);
  await forgetCollected(from);
}

/** For whoever gives a payment up: the cash that has to go back. Empty without any. */
export function tellCashBack(collected: Pick<PayState, "tenders"> | null): string {
  const cash = cashOfSplits(collected?.tenders ?? []);
  return cash > 0 ? fill(tr("pay_cash_back"), { s: rp(cash) }) : "";
}
