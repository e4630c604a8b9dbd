/**
 * Reads the shift log. It has two kinds of rows: shifts, and the working times of staff, whose
 * status is "absen". Shifts of the branch's other tills are pulled from the backend and stored here
 * too, but this till can't sell in them.
 */

import { BRANCH_CONDITION, DRAWER_CONDITION } from "../../base/db/branchRows";
import {
  getDb,
  initDb,
  query,
  queryFirst,
  type SqlValue,
  type Statements,
} from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import { DEMO_SHIFT_ID } from "../../base/seedIds";
import { DAY_MS, dayFromToday, isToday, localMidnight } from "../../base/time/days";
import { getBranchId, getTerminal } from "../../session/binding";

export type Shift = {
  id: string;
  /** "open" or "closed". Pulled shifts have the backend's words, such as "OPEN". */
  status: string | null;
  branchId: string | null;
  userId: string | null;
  cashierName: string | null;
  clockIn: string | null;
  clockOut: string | null;
  /** The cash in the drawer when the shift began. */
  cashInDrawer: number | null;
};

/**
 * Selects the shifts of this till. Rows that were made on this device have no `syncDate`. They
 * still count after the device was bound to another terminal. A pulled shift counts if it names
 * this terminal or none.
 */
const IS_OWN_SHIFT = `(status IS NULL OR status <> 'absen')
  AND (syncDate IS NULL OR COALESCE(terminalId, '') IN ('', ?, ?) OR id = '${DEMO_SHIFT_ID}')`;

async function findRow(
  condition: string,
  params: readonly SqlValue[],
  on = getDb(),
): Promise<Shift | null> {
  await initDb();
  return on.queryFirst<Shift>(
    `SELECT id, status, branchId, userId, cashierName, clockIn, clockOut, cashInDrawer
     FROM tr_shiftlog WHERE ${condition} LIMIT 1`,
    params,
  );
}

/** Finds the first shift of this till that meets the condition. */
function findShift(
  condition: string,
  params: readonly SqlValue[],
  on?: Statements,
): Promise<Shift | null> {
  const { terminalCode, terminalIdBe = "" } = getTerminal();
  return findRow(`${IS_OWN_SHIFT} AND ${condition}`, [terminalCode, terminalIdBe, ...params], on);
}

/** The open shift of this till in this branch. If none is open, its newest shift. */
export function findOpenOrNewestShift(): Promise<Shift | null> {
  return findShift(`${BRANCH_CONDITION} ORDER BY status IS 'open' DESC, clockIn DESC`, [
    getBranchId(),
  ]);
}

/** Like `findOpenOrNewestShift`, but without shifts that name no branch. */
export function findOpenOrNewestBranchShift(): Promise<Shift | null> {
  return findShift(`branchId = ? ORDER BY status IS 'open' DESC, clockIn DESC`, [getBranchId()]);
}

export async function hasShiftLogOfBranch(): Promise<boolean> {
  return (await findRow("branchId = ?", [getBranchId()])) !== null;
}

export function isShiftOpen({ status, clockOut }: Shift): boolean {
  return status === "open" || !clockOut;
}

/** Whether the shift log is empty, as on a new device. */
export async function isShiftLogEmpty(): Promise<boolean> {
  await initDb();
  return (await queryFirst("SELECT 1 FROM tr_shiftlog LIMIT 1")) === null;
}

/** Whether anybody has clocked in or opened a shift on this device. Pulled rows don't count. */
export async function hasShiftLogOfDevice(): Promise<boolean> {
  return (await findRow("syncDate IS NULL", [])) !== null;
}

/** Whether a shift was opened on this device while it was bound to the present terminal. */
export async function hasShiftOfTerminal(): Promise<boolean> {
  const terminalCondition = "syncDate IS NULL AND status IS NOT 'absen' AND terminalId = ?";
  return (await findRow(terminalCondition, [getTerminal().terminalCode])) !== null;
}

/**
 * The newest shift in this branch that was opened on this device. Pulled shifts don't count: their
 * status is written differently.
 */
export function findNewestShiftOfDevice(): Promise<Shift | null> {
  return findShift(`status IN ('open', 'closed') AND ${BRANCH_CONDITION} ORDER BY clockIn DESC`, [
    getBranchId(),
  ]);
}

/**
 * Whether this till has a shift that hasn't ended. Pulled shifts may have another status than
 * "open", so a missing end counts too.
 */
export async function hasAnyUnendedShift(): Promise<boolean> {
  return (await findShift("(status = 'open' OR clockOut IS NULL)", [])) !== null;
}

/**
 * The till's open shift. Until it is closed, no other can be opened. A shift of this branch comes
 * first, then one without a branch, then one of another branch. Shifts of other branches count too,
 * because a till that was moved to another branch could never sell again if its old shift stayed
 * open. A pulled shift with the status "OPEN" doesn't count: it may be this till's own shift once
 * more, and no later pull would close it.
 */
export function findOpenShift(on?: Statements): Promise<Shift | null> {
  return findShift(
    `status = 'open' ORDER BY branchId = ? DESC, COALESCE(branchId, '') = '' DESC, clockIn DESC`,
    // Not `getBranchId()`, which logs a warning without a branch: the built-in data are stored
    // before the device has one.
    [getTerminal().branchId],
    on,
  );
}

/**
 * The id of the open shift. Store it with everything that moves cash, so that the cash is counted
 * with this shift. Returns null if there is none or it can't be read: a sale must not fail because
 * of this.
 */
export async function findOpenShiftId(tx: Statements): Promise<string | null> {
  return (await findOpenShift(tx).catch(logAndReturn("find the open shift", null)))?.id ?? null;
}

/**
 * SQL condition for the rows that belong to a shift. `shiftParams` returns its parameters. Rows are
 * found by their `shiftId`, because the tablet's clock may have been wrong. Rows without a
 * `shiftId`, such as those of earlier app versions, count if they were made after the shift began.
 */
export const shiftCondition = (row: string, time: string) =>
  `(${row}.shiftId IS ? OR (${row}.shiftId IS NULL AND ${time} >= ?))`;

export const shiftParams = ({ id, clockIn }: Shift): [string, string] => [
  id,
  clockIn || localMidnight().toISOString(),
];

/**
 * The newest shift of this till in this branch, even if it is closed. On a device without a branch:
 * the newest shift of any branch.
 */
export function findNewestShift(): Promise<Shift | null> {
  return findShift(`${DRAWER_CONDITION} ORDER BY clockIn DESC`, [getBranchId()]);
}

export type Attendance = { clockIn: string | null; clockOut: string | null };

/**
 * How long after clocking in a user still counts as at work, even past midnight, as in a bar. If
 * they haven't clocked out by then, they have forgotten it.
 */
const MAX_WORKING_MS = DAY_MS / 2;

function isStillAtWork({ clockIn, clockOut }: Attendance): boolean {
  return !clockOut && Date.now() - Date.parse(clockIn ?? "") <= MAX_WORKING_MS;
}

/**
 * The latest attendance of a user today, or the one from the evening before if the user is still at
 * work. `userCondition`: the SQL condition that selects the user. Attendances with a date after
 * today are ignored: the tablet's clock was wrong when they were stored.
 */
export async function findAttendanceToday(
  userCondition: string,
  params: readonly SqlValue[],
): Promise<Attendance | null> {
  await initDb();
  const rows = await query<Attendance>(
    `SELECT clockIn, clockOut FROM tr_shiftlog
     WHERE status = 'absen' AND ${userCondition} AND clockIn >= ? AND clockIn < ?
     ORDER BY clockIn DESC`,
    // Times are stored in UTC. So a time of today may have the date of the day before or after.
    [...params, dayFromToday(-1), dayFromToday(2)],
  );
  const latest = rows.find(
    ({ clockIn }) => isToday(clockIn) || Date.parse(clockIn ?? "") <= Date.now(),
  );
  return latest && (isToday(latest.clockIn) || isStillAtWork(latest)) ? latest : null;
}

/**
 * Whether a user has clocked in on this device today, even if they have clocked out again. Also
 * true if they are still working since the evening before.
 */
export async function hasClockedInToday(userId: string): Promise<boolean> {
  return (await findAttendanceToday("userId = ?", [userId])) !== null;
}

/**
 * Whether a user has ever clocked in on this device, by id or name. Without that, a user can't
 * close a shift.
 */
export async function hasEverClockedIn(user: string): Promise<boolean> {
  const attendanceCondition = "status = 'absen' AND (userId = ? OR cashierName = ?)";
  return user !== "" && (await findRow(attendanceCondition, [user, user])) !== null;
}
