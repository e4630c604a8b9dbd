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
import { findWaiting } from "./waiting";

/**
 * The backend books cash that names no drawer into the one that is open. So the next one is opened there only once
 * whatever moved in the last has been told.
 */
export async function isCashOwed(before: string): Promise<boolean> {
  const moves = findWaiting([
    "order-change",
    "deposit-topup",
    W1_OP_CASH_MOVE,
    KR_OP_CANCEL,
    KR_OP_VOID,
    KR_OP_REFUND,
  ]);
  if (moves.some(({ createdAt, isRefused }) => createdAt < before && !isRefused)) return true;
  return (
    (await isAnyOnItsWay("tr_branchexpense", "insert", before)) ||
    isAnyOnItsWay("tr_memberdeposit", "insert", before)
  );
}

/** Something may fail each time, and never be refused. */
const MAX_WAITS = 10;

/** Whether a drawer's opening has to wait for what moved in the last one. Counts how often it has. */
export async function isBehindCash(item: OutboxItem): Promise<boolean> {
  if (!isOneOf([W1_OP_CASH_OPEN], item) || (item.waits ?? 0) >= MAX_WAITS) return false;
  if (!(await isCashOwed(item.createdAt))) return false;
  item.waits = (item.waits ?? 0) + 1;
  return true;
}
