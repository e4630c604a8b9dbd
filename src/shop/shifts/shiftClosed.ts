import { initDb, queryFirst } from "../../base/db/database";

/**
 * Whether this device has to open a shift first: its shift log has rows, of whatever branch, and no
 * open shift. Attendance rows ("absen") are rows, but never open shifts. null: it can't be told.
 */
export async function computeShiftClosed(): Promise<boolean | null> {
  try {
    await initDb();
    const rows = await queryFirst<{ c: number }>("SELECT COUNT(*) AS c FROM tr_shiftlog");
    if (!rows?.c) return false;
    const open = await queryFirst<{ c: number }>(
      `SELECT COUNT(*) AS c FROM tr_shiftlog
       WHERE (status = 'open' OR clockOut IS NULL) AND (status IS NULL OR status <> 'absen')`,
    );
    return open?.c === 0;
  } catch {
    return null;
  }
}
