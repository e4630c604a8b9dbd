/**
 * How a member stands after a payment, by the sale's number: the backend says so when it settles the sale,
 * and the success screen may ask before or after that. What the device's store refuses is known until the
 * app ends.
 */

import { noteFailure } from "../../base/failures";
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
  /** Masked by the backend, and shown as it is. */
  name: string;
  points: number;
  /** How many are valid. */
  vouchers: number;
};

/** What the bill knew of its member before the payment; null where it knew nothing. */
export type EarlierFigures = Omit<MemberViewSnapshot, "dropped">;

const VIEWS_KEY = "tamboru.member.view";
const CHANGED_KEY = "tamboru.member.changed";
const KEPT = 50;

const views = new Map<string, SettleMemberView>();
const changed = new Set<string>();

/** Keeps what the answer to a settlement says of the member. `changed`: the bill knew something else. */
export async function recordSettleMemberResult(
  salesNum: string,
  answer: unknown,
  before: EarlierFigures,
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
  await change(VIEWS_KEY, (stored) =>
    Object.fromEntries(Object.entries({ ...readRecord(stored), [number]: view }).slice(-KEPT)),
  );
}

export async function markMemberChanged(salesNum: string): Promise<void> {
  const number = salesNum.trim();
  if (number === "") return;
  changed.add(number);
  await change(CHANGED_KEY, (stored) => {
    const marks = readList(stored);
    return marks.includes(number) ? marks : [...marks, number].slice(-KEPT);
  });
}

/** true once for each mark. */
export async function takeMemberChanged(salesNum: string): Promise<boolean> {
  const number = salesNum.trim();
  let isMarked = changed.delete(number);
  await change(CHANGED_KEY, (stored) => {
    const marks = readList(stored);
    isMarked ||= marks.includes(number);
    return marks.filter((mark) => mark !== number);
  });
  return isMarked;
}

export async function getSettleMemberView(salesNum: string): Promise<SettleMemberView | null> {
  const number = salesNum.trim();
  const known = views.get(number);
  if (known) return known;
  const stored = readRecord(await getJSON<unknown>(VIEWS_KEY, {}));
  return Object.hasOwn(stored, number) ? (stored[number] as SettleMemberView) : null;
}

async function change(key: string, next: (stored: unknown) => unknown): Promise<void> {
  await updateJSON<unknown>(key, null, next).catch(noteFailure("keep how a member stands"));
}
