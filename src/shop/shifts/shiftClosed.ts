import { hasAnyUnendedShift, hasOwnLog } from "../drawer/shiftLog";

/**
 * Whether this device has to open a shift first: its shift log has rows, of whatever branch, and no
 * open shift. Attendance rows ("absen") are rows, but never open shifts. Rows that came with a pull don't
 * count: a new device would change its screen under the finger of whoever has just signed in.
 * null: it can't be told.
 */
export async function computeShiftClosed(): Promise<boolean | null> {
  try {
    return (await hasOwnLog()) && !(await hasAnyUnendedShift());
  } catch {
    return null;
  }
}
