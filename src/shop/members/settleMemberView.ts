/**
 * Stores a member's name, points and vouchers after a payment, by sale number. They come with the
 * backend's answer to the payment, and the success screen shows them. If they can't be stored, they
 * are kept in memory until the app ends.
 */

import { logAndReturn } from "../../base/failures";
import { readList, readRecord } from "../../base/reading";
import { getJSON, updateJSON } from "../../base/store";
import {
  isMemberViewChanged,
  type MemberViewSnapshot,
  parseSettleMemberBlock,
  type SettleMemberBlock,
  snapshotFromParsed,
} from "./memberIdentity";

export type SettleMemberView = {
  /** The name, in which the backend has hidden most letters. */
  name: string;
  points: number;
  /** The number of valid vouchers. */
  vouchers: number;
};

/** The member's data on the bill before the payment. Each field is null if it is unknown. */
export type MemberDataBeforePayment = Omit<MemberViewSnapshot, "dropped">;

const VIEWS_KEY = "tamboru.member.view";
const CHANGED_KEY = "tamboru.member.changed";
const MAX_STORED_SALES = 50;

const views = new Map<string, SettleMemberView>();
const changedSales = new Set<string>();

/**
 * Stores the member's data from the backend's answer to a payment. `changed`: whether they differ
 * from the data on the bill, or the backend has booked the payment without the member.
 */
export async function recordSettleMemberResult(
  salesNum: string,
  answer: unknown,
  before: MemberDataBeforePayment,
): Promise<{ changed: boolean }> {
  const block = parseSettleMemberBlock(answer);
  await saveSettleMemberView(salesNum, block);
  const now = snapshotFromParsed(block);
  const isChanged = isMemberViewChanged(
    { ...before, customerId: before.customerId ?? now?.customerId ?? null, dropped: false },
    now && { ...now, dropped: !block?.member },
  );
  if (isChanged) await markMemberChanged(salesNum);
  return { changed: isChanged };
}

export async function saveSettleMemberView(
  salesNum: string,
  block: SettleMemberBlock | null,
): Promise<void> {
  const number = salesNum.trim();
  if (number === "" || !block?.member) return;
  const { nameMasked: name, pointsBalance: points, vouchersValid: vouchers } = block.member;
  const view = { name, points, vouchers };
  views.set(number, view);
  await updateStored(VIEWS_KEY, (stored) =>
    Object.fromEntries(
      Object.entries({ ...readRecord(stored), [number]: view }).slice(-MAX_STORED_SALES),
    ),
  );
}

export async function markMemberChanged(salesNum: string): Promise<void> {
  const number = salesNum.trim();
  if (number === "") return;
  changedSales.add(number);
  await updateStored(CHANGED_KEY, (stored) => {
    const marks = readList(stored);
    return marks.includes(number) ? marks : [...marks, number].slice(-MAX_STORED_SALES);
  });
}

/** Returns whether `markMemberChanged` was called for this sale, and removes that mark. */
export async function takeMemberChanged(salesNum: string): Promise<boolean> {
  const number = salesNum.trim();
  let isMarked = changedSales.delete(number);
  await updateStored(CHANGED_KEY, (stored) => {
    const marks = readList(stored);
    isMarked ||= marks.includes(number);
    return marks.filter((mark) => mark !== number);
  });
  return isMarked;
}

export async function getSettleMemberView(salesNum: string): Promise<SettleMemberView | null> {
  const number = salesNum.trim();
  const cachedView = views.get(number);
  if (cachedView) return cachedView;
  const stored = readRecord(await getJSON<unknown>(VIEWS_KEY, {}));
  return Object.hasOwn(stored, number) ? (stored[number] as SettleMemberView) : null;
}

async function updateStored(key: string, next: (stored: unknown) => unknown): Promise<void> {
  await updateJSON<unknown>(key, null, next).catch(logAndReturn("store a member's balance"));
}
