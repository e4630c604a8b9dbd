/** Each shift has a drawer of its own, which the backend knows by the id of a cash session. */

import { initDb, queryFirst, run } from "../../base/db/database";
import { readText, readWhole } from "../../base/reading";
import { clearCashSessionId, isServerSessionId, setCashSessionId } from "../drawer/cashSession";
import { placeOf } from "../drawer/place";

/** The backend has opened the drawer of a shift. By now the shift may be over. */
export async function keepDrawer(shiftId: string, id: string | number): Promise<void> {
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

/** The empty text stands for a session that the backend hasn't opened. */
export async function drawerOf(shiftId: string): Promise<ShiftDrawer> {
  await initDb();
  const shift = await queryFirst<
    Record<"cashSessionId" | "branchId" | "terminalId", string | null>
  >("SELECT cashSessionId, branchId, terminalId FROM tr_shiftlog WHERE id = ?", [shiftId]);
  return {
    sessionId: shift?.cashSessionId ?? "",
    place: placeOf(shift?.branchId ?? "", shift?.terminalId ?? ""),
  };
}

/** The shift that a session belongs to; empty for one that this device doesn't know. */
export async function findShiftOf(sessionId: string): Promise<string> {
  await initDb();
  const sql = "SELECT id FROM tr_shiftlog WHERE cashSessionId = ?";
  return (await queryFirst<{ id: string }>(sql, [sessionId]))?.id ?? "";
}

export type DrawerCount = { expected: number; counted: number };

/**
 * What somebody has counted here at the end of a session, and what the till expected; null for one that this
 * device doesn't know.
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
