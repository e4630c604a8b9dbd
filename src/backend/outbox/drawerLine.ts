import { queryFirst } from "../../base/db/database";
import { isAnyOnItsWay, type MoneyTable } from "./changedRows";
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
 * The backend books cash that names no drawer into the one that is open. So a drawer is opened there only once
 * whatever moved in the last one has been told, and what moves in it waits for that.
 */

/** Whether cash that moved before then is still to be told. What is of the shift itself doesn't count. */
export async function isCashOwed(before: string, shiftId = ""): Promise<boolean> {
  const moves = findWaiting([
    "deposit-topup",
    W1_OP_CASH_MOVE,
    KR_OP_CANCEL,
    KR_OP_VOID,
    KR_OP_REFUND,
  ]);
  const voids = findWaiting("order-change", { action: "void" });
  const isOwed = (item: OutboxItem) =>
    item.createdAt < before &&
    !item.isRefused &&
    !(shiftId && item.payload.shiftId === shiftId) &&
    !isBehindRefusal(item);
  if ([...moves, ...voids].some(isOwed)) return true;
  return (
    (await isAnyOnItsWay("tr_branchexpense", before, shiftId)) ||
    isAnyOnItsWay("tr_memberdeposit", before, shiftId)
  );
}

/** Whether the backend still has to open the drawer of that shift. */
export const isOpeningOwed = (shiftId: string | null | undefined): boolean =>
  !!shiftId && findWaiting(W1_OP_CASH_OPEN, { shiftId }).some(({ isRefused }) => !isRefused);

/** Whether cash that moved must wait, since it would lie in the last drawer. By the row that keeps it. */
export async function isAheadOfDrawer(table: MoneyTable, id: string): Promise<boolean> {
  const find = queryFirst<{ shiftId: string }>(`SELECT shiftId FROM ${table} WHERE id = ?`, [id]);
  return isOpeningOwed((await find.catch(() => null))?.shiftId);
}

/** Something may fail each time, and never be refused. */
const MAX_WAITS = 10;

/** Whether a drawer's opening has to wait for what moved in the last one. Counts how often it has. */
export async function isBehindCash(item: OutboxItem): Promise<boolean> {
  if (!isOneOf([W1_OP_CASH_OPEN], item) || (item.waits ?? 0) >= MAX_WAITS) return false;
  if (!(await isCashOwed(item.createdAt, item.payload.shiftId))) return false;
  item.waits = (item.waits ?? 0) + 1;
  return true;
}
