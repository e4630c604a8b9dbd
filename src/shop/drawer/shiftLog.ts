/**
 * The shift log holds two kinds of rows: shifts, and what staff have worked, whose status is "absen".
 * The shifts of the branch's other tills arrive with the master data. Nobody sells in them here.
 */

import { IN_DRAWER_OF_BRANCH, OF_BRANCH } from "../../base/db/branchRows";
import {
  getDb,
  initDb,
  query,
  queryFirst,
  type SqlValue,
  type Statements,
} from "../../base/db/database";
import { noteFailure } from "../../base/failures";
import { DEMO_SHIFT_ID } from "../../base/seedIds";
import { DAY_MS, dayFromToday, isToday, localMidnight } from "../../base/time/days";
import { getBranchId, getTerminal } from "../../session/binding";

export type Shift = {
  id: string;
  /** "open" or "closed"; shifts that were pulled have the backend's words. */
  status: string | null;
  branchId: string | null;
  userId: string | null;
  cashierName: string | null;
  clockIn: string | null;
  clockOut: string | null;
  /** The cash that the shift began with. */
  cashInDrawer: number | null;
};

/** Rows that were made on the device have no `syncDate`, and stay its own when it becomes another terminal. */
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

/** Among those of this till. */
function findShift(
  condition: string,
  params: readonly SqlValue[],
  on?: Statements,
): Promise<Shift | null> {
  const { terminalCode, terminalIdBe = "" } = getTerminal();
  return findRow(`${IS_OWN_SHIFT} AND ${condition}`, [terminalCode, terminalIdBe, ...params], on);
}

/** The shift that this till sells in, else its newest. */
export function findCurrentShift(): Promise<Shift | null> {
  return findShift(`${OF_BRANCH} ORDER BY status IS 'open' DESC, clockIn DESC`, [getBranchId()]);
}

/** As `findCurrentShift`, without the shifts that name no branch. */
export function findBranchShift(): Promise<Shift | null> {
  return findShift(`branchId = ? ORDER BY status IS 'open' DESC, clockIn DESC`, [getBranchId()]);
}

export async function hasBranchLog(): Promise<boolean> {
  return (await findRow("branchId = ?", [getBranchId()])) !== null;
}

export function isShiftOpen({ status, clockOut }: Shift): boolean {
  return status === "open" || !clockOut;
}

/** Whether nothing at all stands in the log: the device is new. */
export async function isLogEmpty(): Promise<boolean> {
  await initDb();
  return (await queryFirst("SELECT 1 FROM tr_shiftlog LIMIT 1")) === null;
}

/** Whether anybody has worked or opened a shift on this device. What a pull has brought says nothing of it. */
export async function hasOwnLog(): Promise<boolean> {
  return (await findRow("syncDate IS NULL", [])) !== null;
}

/** Whether a shift was opened on this device since it is this terminal. */
export async function hasShiftOfTerminal(): Promise<boolean> {
  const isOwn = "syncDate IS NULL AND status IS NOT 'absen' AND terminalId = ?";
  return (await findRow(isOwn, [getTerminal().terminalCode])) !== null;
}

/** The last shift that somebody opened or closed here, in this branch. */
export function findLastShift(): Promise<Shift | null> {
  return findShift(`status IN ('open', 'closed') AND ${OF_BRANCH} ORDER BY clockIn DESC`, [
    getBranchId(),
  ]);
}

/** There is one open shift at a time, whatever its branch. */
export async function hasAnyOpenShift(): Promise<boolean> {
  return (await findShift("status = 'open'", [])) !== null;
}

/** As the backend may tell it: in other words, or only by the missing end. */
export async function hasAnyUnendedShift(): Promise<boolean> {
  return (await findShift("(status = 'open' OR clockOut IS NULL)", [])) !== null;
}

/**
 * The shift that can be closed: of the own branch, else without one, else of any other. A till that
 * moved to another branch could never sell again if its old shift stayed open.
 */
export function findShiftToClose(on?: Statements): Promise<Shift | null> {
  return findShift(
    `status = 'open' ORDER BY branchId = ? DESC, COALESCE(branchId, '') = '' DESC, clockIn DESC`,
    // The first data are stored before the device has a branch.
    [getTerminal().branchId],
    on,
  );
}

/** For whatever moves cash: it is counted with this shift. A sale doesn't fail for want of it. */
export async function findShiftId(tx: Statements): Promise<string | null> {
  return (await findShiftToClose(tx).catch(noteFailure("find the open shift", null)))?.id ?? null;
}

/**
 * Whether something happened in a shift, as a condition with the values of `inShift`. Only rows from before
 * they named their shift are found by their time: the tablet's clock may have been wrong.
 */
export const isInShift = (row: string, time: string) =>
  `(${row}.shiftId IS ? OR (${row}.shiftId IS NULL AND ${time} >= ?))`;

export const inShift = ({ id, clockIn }: Shift): [string, string] => [
  id,
  clockIn || localMidnight().toISOString(),
];

/** The newest shift in this branch, for its figures; without a branch, in any. */
export function findNewestShift(): Promise<Shift | null> {
  return findShift(`${IN_DRAWER_OF_BRANCH} ORDER BY clockIn DESC`, [getBranchId()]);
}

export type Attendance = { clockIn: string | null; clockOut: string | null };

/** A bar's evening ends after midnight. Whoever came earlier than this has forgotten to clock out. */
const LONGEST_EVENING_MS = DAY_MS / 2;

function isStillHere({ clockIn, clockOut }: Attendance): boolean {
  return !clockOut && Date.now() - Date.parse(clockIn ?? "") <= LONGEST_EVENING_MS;
}

/**
 * The latest attendance of today among those of somebody, or that of the evening before while it lasts. The newest of all
 * may be of a day to come: the tablet's clock was wrong.
 */
export async function findAttendanceToday(
  ofSomebody: string,
  params: readonly SqlValue[],
): Promise<Attendance | null> {
  await initDb();
  const rows = await query<Attendance>(
    `SELECT clockIn, clockOut FROM tr_shiftlog
     WHERE status = 'absen' AND ${ofSomebody} AND clockIn >= ? AND clockIn < ?
     ORDER BY clockIn DESC`,
    // Stored in UTC, today's times may begin with the day before or after.
    [...params, dayFromToday(-1), dayFromToday(2)],
  );
  const latest = rows.find(
    ({ clockIn }) => isToday(clockIn) || Date.parse(clockIn ?? "") <= Date.now(),
  );
  return latest && (isToday(latest.clockIn) || isStillHere(latest)) ? latest : null;
}

/** Whether somebody has clocked in today, clocked out again or not, or is still here from the evening before. */
export async function hasClockedInToday(userId: string): Promise<boolean> {
  return (await findAttendanceToday("userId = ?", [userId])) !== null;
}

/** Whether somebody has ever clocked in here, by id or by name. Whoever hasn't closes no shift. */
export async function hasEverClockedIn(user: string): Promise<boolean> {
  const isTheirs = "status = 'absen' AND (userId = ? OR cashierName = ?)";
  return user !== "" && (await findRow(isTheirs, [user, user])) !== null;
}
