/**
 * Makes sure that cash movements are sent in the right sequence. Most of them don't name a drawer,
 * so the backend books them into its open drawer. It must get them in this sequence: movements of
 * earlier shifts, the opening of the new drawer, its movements, its count. An entry that keeps
 * failing holds up the others only for a while (`failedTries.ts`).
 */

import { query, queryFirst } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { readText } from "../../base/reading";
import { listSendableMoneyRows, type MoneyTable } from "./changedRows";
import {
  hasEntryName,
  KR_OP_CANCEL,
  KR_OP_REFUND,
  KR_OP_SETTLE,
  KR_OP_VOID,
  salesNumOf,
  W1_OP_CASH_MOVE,
  W1_OP_CASH_OPEN,
} from "./entries";
import { canStillBeSent, isRowFailing } from "./failedTries";
import type { OutboxItem } from "./outboxItem";
import { isBlockedByRefusal } from "./sendOrder";
import { findUnsentItems, listUnsentItems } from "./unsentItems";

const isRefundOrVoid = (item: OutboxItem): boolean =>
  hasEntryName([KR_OP_CANCEL, KR_OP_VOID, KR_OP_REFUND], item) ||
  (hasEntryName(["order-change"], item) && item.payload.action === "void");

/**
 * Whether the item may change the cash in a drawer, and can still be sent. Payments of sales aren't
 * included, because they name their drawer.
 */
const movesCash = (item: OutboxItem): boolean =>
  (isRefundOrVoid(item) || hasEntryName(["deposit-topup", W1_OP_CASH_MOVE], item)) &&
  canStillBeSent(item) &&
  !isBlockedByRefusal(item);

/** Whether the opening of this shift's drawer is queued and can still be sent. */
export const isDrawerOpeningUnsent = (shiftId: string | null | undefined): boolean =>
  !!shiftId && findUnsentItems(W1_OP_CASH_OPEN, { shiftId }).some(canStillBeSent);

/**
 * Whether a cash movement must wait until the backend has opened the drawer of its shift. Otherwise
 * it would be booked into the previous drawer. `id`: the movement's row in `table`.
 */
export async function mustCashAwaitDrawer(table: MoneyTable, id: string): Promise<boolean> {
  const find = queryFirst<{ shiftId: string }>(`SELECT shiftId FROM ${table} WHERE id = ?`, [id]);
  return isDrawerOpeningUnsent((await find.catch(() => null))?.shiftId);
}

/**
 * Whether a refund must wait until the backend has opened the drawer of its shift. Otherwise it
 * would be taken out of the previous drawer.
 */
export async function mustRefundAwaitDrawer(item: OutboxItem): Promise<boolean> {
  if (!isRefundOrVoid(item)) return false;
  const unsent = listUnsentItems();
  const earlier = unsent.slice(0, unsent.indexOf(item));
  const openings = earlier.filter(
    (each) => hasEntryName([W1_OP_CASH_OPEN], each) && canStillBeSent(each),
  );
  for (const { payload } of openings) {
    const isRefundOfShift = await createShiftCashCheck(
      readText(payload.shiftId),
      [item],
      "AND amount < 0",
    );
    if (isRefundOfShift(item)) return true;
  }
  return false;
}

/**
 * Whether the opening of a drawer must wait, because cash movements of an earlier shift are still
 * unsent.
 */
export async function mustOpeningAwaitCash(opening: OutboxItem): Promise<boolean> {
  if (!hasEntryName([W1_OP_CASH_OPEN], opening)) return false;
  const unsent = listUnsentItems();
  const earlier = unsent.slice(0, unsent.indexOf(opening)).filter(movesCash);
  const shiftId = readText(opening.payload.shiftId);
  // Refunds don't show to which shift an item belongs: a sale may be paid and partly voided in the
  // last shift, and voided in this one. So only payments count.
  const isOwn = await createShiftCashCheck(shiftId, earlier, "AND amount > 0");
  if (!earlier.every(isOwn)) return true;
  // The opening has a row in this table, too, until it is sent. Only rows before that one count.
  const isEarlier = "rowid < (SELECT rowid FROM tr_kvoprocessqueue WHERE id = ?)";
  const isOfEarlierShift = `${isEarlier} AND orderID NOT IN (${CASH_ROWS_OF_SHIFT})`;
  const rows = await listSendableMoneyRows(isOfEarlierShift, [opening.id, shiftId, shiftId]);
  return !rows.every(isRowFailing);
}

/**
 * Whether a shift's cash count must wait, because the backend still lacks cash movements of that
 * shift. Movements that were refused or keep failing don't hold it up. `sessionId`: the backend's
 * id of the shift's cash session.
 */
export async function hasUnsentCash(shiftId: string, sessionId: string): Promise<boolean> {
  if (findUnsentItems(KR_OP_SETTLE, { cashSessionId: Number(sessionId) }).some(canStillBeSent))
    return true;
  const payments = findUnsentItems(["sale", KR_OP_SETTLE]).filter(canStillBeSent);
  const moves = [...payments, ...listUnsentItems().filter(movesCash)];
  if (moves.some(await createShiftCashCheck(shiftId, moves))) return true;
  const rows = await listSendableMoneyRows(`orderID IN (${CASH_ROWS_OF_SHIFT})`, [
    shiftId,
    shiftId,
  ]);
  return !rows.every(isRowFailing);
}

/** SQL for the ids of a shift's expenses and deposits. */
const CASH_ROWS_OF_SHIFT = `SELECT id FROM tr_branchexpense WHERE shiftId = ?
  UNION ALL SELECT id FROM tr_memberdeposit WHERE shiftId = ?`;

/**
 * Returns a function that tells whether an item reports cash that moved in that shift.
 * `paymentCondition`: an SQL condition for the payments that count.
 */
async function createShiftCashCheck(
  shiftId: string,
  items: readonly OutboxItem[],
  paymentCondition = "",
) {
  const ids = new Set<string>();
  if (items.length > 0 && shiftId !== "") {
    const rows = await query<{ id: string }>(
      `${CASH_ROWS_OF_SHIFT}
       UNION ALL SELECT salesNum AS id FROM tr_salespayment WHERE shiftId = ? ${paymentCondition}`,
      [shiftId, shiftId, shiftId],
    ).catch(logAndReturn("find the moved cash of a shift", []));
    for (const { id } of rows) ids.add(id);
  }
  return ({ id, payload }: OutboxItem): boolean =>
    (shiftId !== "" && payload.shiftId === shiftId) || ids.has(id) || ids.has(salesNumOf(payload));
}
