/** Links each shift with its drawer, which the backend stores as a cash session. */

import { initDb, queryFirst, run } from "../../base/db/database";
import { readText, readWhole } from "../../base/reading";
import { clearCashSessionId, isServerSessionId, setCashSessionId } from "../drawer/cashSession";
import { drawerKeyOf } from "../drawer/drawerKey";

/**
 * Stores the id of the cash session that the backend has opened for a shift. If the shift is still
 * open, payments are now booked in that session. `shiftId`: empty if unknown; the open shift is
 * meant then.
 */
export async function saveSessionOfShift(shiftId: string, id: string | number): Promise<void> {
  const sessionId = readText(id).trim();
  if (!isServerSessionId(sessionId)) return;
  if (shiftId === "") return setCashSessionId(sessionId);
  await initDb();
  await run("UPDATE tr_shiftlog SET cashSessionId = ? WHERE id = ?", [sessionId, shiftId]);
  const isOpen = await queryFirst("SELECT 1 FROM tr_shiftlog WHERE id = ? AND status = 'open'", [
    shiftId,
  ]);
  await (isOpen ? setCashSessionId(sessionId) : clearCashSessionId(sessionId));
}

type ShiftDrawer = { sessionId: string; place: string };

/**
 * Returns the drawer of a shift. `sessionId`: its cash session; empty if this device has no id of
 * it, for example because the backend hasn't opened the session yet. `place`: the drawer's key (see
 * `drawerKeyOf`).
 */
export async function findDrawerOfShift(shiftId: string): Promise<ShiftDrawer> {
  await initDb();
  const shift = await queryFirst<
    Record<"cashSessionId" | "branchId" | "terminalId", string | null>
  >("SELECT cashSessionId, branchId, terminalId FROM tr_shiftlog WHERE id = ?", [shiftId]);
  return {
    sessionId: shift?.cashSessionId ?? "",
    place: drawerKeyOf(shift?.branchId ?? "", shift?.terminalId ?? ""),
  };
}

/**
 * Returns the id of the shift to which a cash session belongs; empty if this device has no such
 * shift.
 */
export async function findShiftOfSession(sessionId: string): Promise<string> {
  await initDb();
  const sql = "SELECT id FROM tr_shiftlog WHERE cashSessionId = ?";
  return (await queryFirst<{ id: string }>(sql, [sessionId]))?.id ?? "";
}

export type DrawerCount = { expected: number; counted: number };

/**
 * Returns the cash that was counted on this device at the end of a session, and the cash that the
 * till expected. Returns null if this device has no count of that session.
 */
export async function findDrawerCount(sessionId: string): Promise<DrawerCount | null> {
  await initDb();
  const shift = await queryFirst<Record<"cashActual" | "cashDiff", number | null>>(
    `SELECT cashActual, cashDiff FROM tr_shiftlog WHERE cashSessionId = ? AND status = 'closed'
     ORDER BY clockIn DESC LIMIT 1`,
    [sessionId],
  );
  if (!shift) return null;
  const counted = readWhole(shift.cashActual);
  return { expected: counted - readWhole(shift.cashDiff), counted };
}
