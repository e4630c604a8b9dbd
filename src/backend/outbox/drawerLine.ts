/**
 * Keeps the order in which cash movements are sent. Most of them don't name a drawer, so the
 * backend books them into the drawer that is open there. It must get them in this order: movements
 * of earlier shifts, the opening of the new drawer, its movements, its count. An entry that keeps
 * failing holds up the others only for a while (`patience.ts`).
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

/**
 * Whether the item changes the cash in a drawer without naming that drawer, and can still be sent.
 */
const movesCash = (item: OutboxItem): boolean =>
  (givesBack(item) || isOneOf(["deposit-topup", W1_OP_CASH_MOVE], item)) &&
  isOnItsWay(item) &&
  !isBehindRefusal(item);

/** Whether the backend still has to open the drawer of this shift. */
export const isOpeningOwed = (shiftId: string | null | undefined): boolean =>
  !!shiftId && findWaiting(W1_OP_CASH_OPEN, { shiftId }).some(isOnItsWay);

/**
 * Whether a cash movement must wait until the backend has opened the drawer of its shift. Otherwise
 * it would be booked into the previous drawer. `id`: the movement's row in `table`.
 */
export async function isAheadOfDrawer(table: MoneyTable, id: string): Promise<boolean> {
  const find = queryFirst<{ shiftId: string }>(`SELECT shiftId FROM ${table} WHERE id = ?`, [id]);
  return isOpeningOwed((await find.catch(() => null))?.shiftId);
}

/**
 * Whether a refund must wait until the backend has opened the drawer of its shift. Otherwise it
 * would be taken out of the previous drawer.
 */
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

/**
 * Whether the opening of a drawer must wait, because cash movements of an earlier shift are still
 * unsent.
 */
export async function isBehindCash(opening: OutboxItem): Promise<boolean> {
  if (!isOneOf([W1_OP_CASH_OPEN], opening)) return false;
  const waiting = listWaiting();
  const earlier = waiting.slice(0, waiting.indexOf(opening)).filter(movesCash);
  const shiftId = readText(opening.payload.shiftId);
  // Refunds don't show to which shift an item belongs: a sale may be paid and partly voided in the
  // last shift, and voided in this one. So only payments count.
  const isOwn = await movedIn(shiftId, earlier, "AND amount > 0");
  if (!earlier.every(isOwn)) return true;
  // The opening has a row in this table, too, until it is sent. Only rows before that one count.
  const isEarlier = "rowid < (SELECT rowid FROM tr_kvoprocessqueue WHERE id = ?)";
  const isOther = `${isEarlier} AND orderID NOT IN (${MOVED_IN})`;
  const rows = await listMoneyOnItsWay(isOther, [opening.id, shiftId, shiftId]);
  return !rows.every(isRowInVain);
}

/**
 * Whether the backend still lacks cash movements that are included in a shift's count. `sessionId`:
 * the backend's id of the shift's cash session.
 */
export async function isCashOwed(shiftId: string, sessionId: string): Promise<boolean> {
  if (findWaiting(KR_OP_SETTLE, { cashSessionId: Number(sessionId) }).some(isOnItsWay)) return true;
  const payments = findWaiting(["sale", KR_OP_SETTLE]).filter(isOnItsWay);
  const moves = [...payments, ...listWaiting().filter(movesCash)];
  if (moves.some(await movedIn(shiftId, moves))) return true;
  const rows = await listMoneyOnItsWay(`orderID IN (${MOVED_IN})`, [shiftId, shiftId]);
  return !rows.every(isRowInVain);
}

/** SQL for the ids of a shift's expenses and deposits. */
const MOVED_IN = `SELECT id FROM tr_branchexpense WHERE shiftId = ?
  UNION ALL SELECT id FROM tr_memberdeposit WHERE shiftId = ?`;

/**
 * Returns a function that tells whether an item reports cash that moved in that shift.
 * `ofPayments`: an SQL condition for the payments that count.
 */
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
