import { isAnyOnItsWay } from "./changedRows";
import {
  isOneOf,
  KR_OP_CANCEL,
  KR_OP_REFUND,
  KR_OP_VOID,
  W1_OP_CASH_MOVE,
  W1_OP_CASH_OPEN,
} from "./entries";
import type { OutboxItem } from "./outboxItem";
import { isBehindRefusal } from "./saleLine";
import { findWaiting } from "./waiting";

/**
 * The backend books cash that names no drawer into the one that is open. So the next one is opened there only once
 * whatever moved in the last has been told. `shiftId`: the next one's own.
 */
export async function isCashOwed(before: string, shiftId?: string): Promise<boolean> {
  const moves = findWaiting([
    "order-change",
    "deposit-topup",
    W1_OP_CASH_MOVE,
    KR_OP_CANCEL,
    KR_OP_VOID,
    KR_OP_REFUND,
  ]);
  const isOwed = (item: OutboxItem) =>
    item.createdAt < before && !item.isRefused && !isBehindRefusal(item);
  if (moves.some((item) => isOwed(item) && !isOfShift(item, shiftId))) return true;
  return (
    (await isAnyOnItsWay("tr_branchexpense", "insert", before)) ||
    isAnyOnItsWay("tr_memberdeposit", "insert", before)
  );
}

/** By a clock that was set back, it may seem to have moved before. */
const isOfShift = ({ payload }: OutboxItem, shiftId?: string) =>
  shiftId !== undefined && payload.shiftId === shiftId;

/** Something may fail each time, and never be refused. */
const MAX_WAITS = 10;

/** Whether a drawer's opening has to wait for what moved in the last one. Counts how often it has. */
export async function isBehindCash(item: OutboxItem): Promise<boolean> {
  if (!isOneOf([W1_OP_CASH_OPEN], item) || (item.waits ?? 0) >= MAX_WAITS) return false;
  if (!(await isCashOwed(item.createdAt, item.payload.shiftId))) return false;
  item.waits = (item.waits ?? 0) + 1;
  return true;
}
