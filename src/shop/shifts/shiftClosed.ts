import { hasAnyUnendedShift, isLogEmpty } from "./shiftLog";

/**
 * Whether this device has to open a shift first: its shift log has rows, of whatever branch, and no
 * open shift. Attendance rows ("absen") are rows, but never open shifts. null: it can't be told.
 */
export async function computeShiftClosed(): Promise<boolean | null> {
  try {
    return !(await isLogEmpty()) && !(await hasAnyUnendedShift());
  } catch {
    return null;
  }
}
