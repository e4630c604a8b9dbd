/**
 * The backend books cash that names no drawer into the one that is open. So a drawer is opened there after whatever
 * moved in those before it, then comes what moved in it, and last its count. Each waits only for what comes before
 * it in this order, and no longer than for anything else that fails (`patience.ts`).
 */

import { query, queryFirst } from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { readText } from "../../base/reading";
import { listMoneyOnItsWay, type MoneyTable } from "./changedRows";
import {
  isOneOf,
  KR_OP_CANCEL,
  KR_OP_REFUND,
  KR_OP_SETTLE,
  KR_OP_VOID,
  salesNumOf,
  W1_OP_CASH_MOVE,
  W1_OP_CASH_OPEN,
} from "./entries";
import type { OutboxItem } from "./outboxItem";
import { isOnItsWay, isRowInVain } from "./patience";
import { isBehindRefusal } from "./saleLine";
import { findWaiting, listWaiting } from "./waiting";

const givesBack = (item: OutboxItem): boolean =>
  isOneOf([KR_OP_CANCEL, KR_OP_VOID, KR_OP_REFUND], item) ||
  (isOneOf(["order-change"], item) && item.payload.action === "void");

/** What changes what lies in a drawer, and names none. */
const movesCash = (item: OutboxItem): boolean =>
  (givesBack(item) || isOneOf(["deposit-topup", W1_OP_CASH_MOVE], item)) &&
  isOnItsWay(item) &&
  !isBehindRefusal(item);

/** Whether the backend still has to open the drawer of that shift. */
export const isOpeningOwed = (shiftId: string | null | undefined): boolean =>
  !!shiftId && findWaiting(W1_OP_CASH_OPEN, { shiftId }).some(isOnItsWay);

/** Whether cash that moved must wait, since it would lie in the last drawer. By the row that keeps it. */
export async function isAheadOfDrawer(table: MoneyTable, id: string): Promise<boolean> {
  const find = queryFirst<{ shiftId: string }>(`SELECT shiftId FROM ${table} WHERE id = ?`, [id]);
  return isOpeningOwed((await find.catch(() => null))?.shiftId);
}

/** Whether what goes back to guests must wait, since it would come out of the last drawer. */
export async function isBackAheadOfDrawer(item: OutboxItem): Promise<boolean> {
  if (!givesBack(item)) return false;
  const waiting = listWaiting();
  const earlier = waiting.slice(0, waiting.indexOf(item));
  const openings = earlier.filter((each) => isOneOf([W1_OP_CASH_OPEN], each) && isOnItsWay(each));
  for (const { payload } of openings) {
    const wentBack = await movedIn(readText(payload.shiftId), [item], "AND amount < 0");
    if (wentBack(item)) return true;
  }
  return false;
}

/** Whether a drawer's opening has to wait for what moved before it, in the order in which both were queued. */
export async function isBehindCash(opening: OutboxItem): Promise<boolean> {
  if (!isOneOf([W1_OP_CASH_OPEN], opening)) return false;
  const waiting = listWaiting();
  const earlier = waiting.slice(0, waiting.indexOf(opening)).filter(movesCash);
  const shiftId = readText(opening.payload.shiftId);
  // What goes back in this shift may have been paid in the last one, and voided in part there.
  const isOwn = await movedIn(shiftId, earlier, "AND amount > 0");
  if (!earlier.every(isOwn)) return true;
  // Among the rows too, an opening keeps its place until it is told.
  const isEarlier = "rowid < (SELECT rowid FROM tr_kvoprocessqueue WHERE id = ?)";
  const isOther = `${isEarlier} AND orderID NOT IN (${MOVED_IN})`;
  const rows = await listMoneyOnItsWay(isOther, [opening.id, shiftId, shiftId]);
  return !rows.every(isRowInVain);
}

/** Whether the backend still has to hear of cash that is in a drawer's count. */
export async function isCashOwed(shiftId: string, sessionId: string): Promise<boolean> {
  if (findWaiting(KR_OP_SETTLE, { cashSessionId: Number(sessionId) }).some(isOnItsWay)) return true;
  const payments = findWaiting(["sale", KR_OP_SETTLE]).filter(isOnItsWay);
  const moves = [...payments, ...listWaiting().filter(movesCash)];
  if (moves.some(await movedIn(shiftId, moves))) return true;
  const rows = await listMoneyOnItsWay(`orderID IN (${MOVED_IN})`, [shiftId, shiftId]);
  return !rows.every(isRowInVain);
}

/** The keys of the rows that tell what moved in a shift. */
const MOVED_IN = `SELECT id FROM tr_branchexpense WHERE shiftId = ?
  UNION ALL SELECT id FROM tr_memberdeposit WHERE shiftId = ?`;

/** Whether one of these items tells of cash that moved in that shift. */
async function movedIn(shiftId: string, items: readonly OutboxItem[], ofPayments = "") {
  const ids = new Set<string>();
  if (items.length > 0 && shiftId !== "") {
    const rows = await query<{ id: string }>(
      `${MOVED_IN}
       UNION ALL SELECT salesNum AS id FROM tr_salespayment WHERE shiftId = ? ${ofPayments}`,
      [shiftId, shiftId, shiftId],
    ).catch(noteFailure("find what moved in a shift", []));
    for (const { id } of rows) ids.add(id);
  }
  return ({ id, payload }: OutboxItem): boolean =>
    (shiftId !== "" && payload.shiftId === shiftId) || ids.has(id) || ids.has(salesNumOf(payload));
}
