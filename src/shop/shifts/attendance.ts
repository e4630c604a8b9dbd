/**
 * Clocks staff in and out with their PIN. These times stay on this device. The backend has times of
 * its own: `sendShiftChanges.ts` clocks the signed-in user in and out there when a shift is opened
 * and closed.
 */

import { enqueueSync } from "../../backend/outbox/outbox";
import { initDb, run } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { getTerminal } from "../../session/binding";
import { getSession, getSessionUserId } from "../../session/session";
import { describeWrongPin } from "../../staff/pins/attendancePin";
import { digitsOf, MIN_PIN_DIGITS } from "../../staff/pins/digits";
import { findUserByPin } from "../../staff/signIn/findUserByPin";
import { type Attendance, findAttendanceToday } from "../drawer/shiftLog";
import { holderName } from "./staffNames";

/**
 * Loads when the signed-in user last clocked in today, and when they clocked out after that. If
 * they are still at work since the evening before, that clock-in counts. A missing time is null.
 */
export async function loadAttendance(): Promise<Attendance> {
  const user = getSessionUserId() ?? "";
  const names = [user, getSession()?.name || user || "Kasir"];
  const today = await findAttendanceToday("(userId = ? OR cashierName = ?)", names);
  return today ?? { clockIn: null, clockOut: null };
}

export type ClockDirection = "in" | "out";

/** `name`: the staff member with this PIN. */
type ClockResult = { ok: true; name: string } | { ok: false; message: string };

/** Clocks in or out the staff member who has this PIN. */
export async function clockWithPin(text: string, direction: ClockDirection): Promise<ClockResult> {
  const pin = digitsOf(text);
  if (pin.length < MIN_PIN_DIGITS) {
    return refuse(tr(direction === "in" ? "att_pin_short" : "att_pin_need_out"));
  }
  const owner = await findUserByPin(pin);
  if (!owner.ok) {
    return refuse(
      owner.ok === null ? tr("shf_pin_offline_unknown") : describeWrongPin("att_pin_wrong"),
    );
  }
  const name = await holderName(owner.userId);
  try {
    const isRecorded = await recordClock(direction, owner.userId, name);
    return isRecorded ? { ok: true, name } : refuse(tr("att_st_none"));
  } catch {
    return refuse(tr("shift_db_error"));
  }
}

const refuse = (message: string): ClockResult => ({ ok: false, message });

/**
 * Stores that a user clocks in or out. Returns false if a user who isn't clocked in tries to clock
 * out. Rejects if the database can't store it.
 */
export async function recordClock(
  direction: ClockDirection,
  userId: string,
  name: string,
): Promise<boolean> {
  const at = new Date().toISOString();
  const { branchId, terminalCode } = getTerminal();
  await initDb();
  if (direction === "in") {
    await run(
      `INSERT INTO tr_shiftlog (id, branchId, terminalId, userId, cashierName, shiftName, clockIn,
         clockOut, cashInDrawer, totalSales, status, syncDate)
       VALUES (?, ?, ?, ?, ?, 'Absensi', ?, NULL, 0, 0, 'absen', NULL)`,
      [`att-${Date.now()}`, branchId || null, terminalCode || null, userId, name, at],
    );
  } else {
    const { changes } = await run(
      `UPDATE tr_shiftlog SET clockOut = ?, syncDate = NULL WHERE id = (
         SELECT id FROM tr_shiftlog
         WHERE status = 'absen' AND clockOut IS NULL AND (userId = ? OR cashierName = ?)
         ORDER BY clockIn > ?, clockIn DESC LIMIT 1)`,
      // A clock-in later than now comes last: the tablet's clock was ahead at that time.
      [at, userId, name, at],
    );
    if (changes === 0) return false;
  }
  enqueueSync("attendance", {
    type: direction === "in" ? "clock-in" : "clock-out",
    userId,
    user: name,
    branchId: branchId || null,
    terminalCode: terminalCode || null,
    at,
  });
  return true;
}
