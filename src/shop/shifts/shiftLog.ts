import { initDb, queryFirst, type SqlValue } from "../../base/db/database";
import { isToday } from "../../base/time/days";
import { getBranchId } from "../../session/server";

/**
 * The shift log holds two kinds of rows: shifts, and what staff have worked, whose status is "absen".
 * Shifts of today's other tills arrive with the master data.
 */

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

const IS_SHIFT = "(status IS NULL OR status <> 'absen')";
const OF_BRANCH = "(branchId = ? OR branchId IS NULL OR branchId = '')";

async function findShift(condition: string, params: SqlValue[]): Promise<Shift | null> {
  await initDb();
  return queryFirst<Shift>(
    `SELECT id, status, branchId, userId, cashierName, clockIn, clockOut, cashInDrawer
     FROM tr_shiftlog WHERE ${condition} LIMIT 1`,
    params,
  );
}

/** The shift that this till sells in, else the branch's newest: another till's may have begun since. */
export function findCurrentShift(): Promise<Shift | null> {
  return findShift(`${IS_SHIFT} AND ${OF_BRANCH} ORDER BY status IS 'open' DESC, clockIn DESC`, [
    getBranchId(),
  ]);
}

/** As `findCurrentShift`, without the shifts that name no branch. */
export function findBranchShift(): Promise<Shift | null> {
  return findShift(`${IS_SHIFT} AND branchId = ? ORDER BY status IS 'open' DESC, clockIn DESC`, [
    getBranchId(),
  ]);
}

export async function hasBranchLog(): Promise<boolean> {
  return (await findShift("branchId = ?", [getBranchId()])) !== null;
}

export function isShiftOpen({ status, clockOut }: Shift): boolean {
  return status === "open" || !clockOut;
}

/** Whether nothing at all stands in the log: the device is new. */
export async function isLogEmpty(): Promise<boolean> {
  await initDb();
  return (await queryFirst("SELECT 1 FROM tr_shiftlog LIMIT 1")) === null;
}

/** The last shift of the branch that somebody opened or closed on a device like this. */
export function findLastShift(): Promise<Shift | null> {
  return findShift(`status IN ('open', 'closed') AND ${OF_BRANCH} ORDER BY clockIn DESC`, [
    getBranchId(),
  ]);
}

/** There is one open shift at a time, whatever its branch. */
export async function hasAnyOpenShift(): Promise<boolean> {
  return (await findShift("status = 'open'", [])) !== null;
}

/**
 * The shift that can be closed: of the own branch, else without one, else of any other. A till that
 * moved to another branch could never sell again if its old shift stayed open.
 */
export function findShiftToClose(): Promise<Shift | null> {
  return findShift(
    `status = 'open' ORDER BY branchId = ? DESC, COALESCE(branchId, '') = '' DESC, clockIn DESC`,
    [getBranchId()],
  );
}

/** The branch's newest shift, for its figures; without a branch, that of any. */
export function findNewestShift(): Promise<Shift | null> {
  const branch = getBranchId();
  return findShift(`${IS_SHIFT} AND (? = '' OR branchId = ?) ORDER BY clockIn DESC`, [
    branch,
    branch,
  ]);
}

/** Whether somebody has clocked in today, clocked out again or not. */
export async function hasClockedInToday(userId: string): Promise<boolean> {
  const row = await findShift("status = 'absen' AND userId = ? ORDER BY clockIn DESC", [userId]);
  return isToday(row?.clockIn);
}

/** Whether somebody has ever clocked in here, by id or by name. */
export async function hasEverClockedIn(user: string): Promise<boolean> {
  return (
    (await findShift("status = 'absen' AND (userId = ? OR cashierName = ?)", [user, user])) !== null
  );
}
