import { hasAnyUnendedShift, hasOwnLog, hasShiftOfTerminal } from "../drawer/shiftLog";

/**
 * Whether this device has to open a shift first: its shift log has rows, of whatever branch, and no
 * open shift. Attendance rows ("absen") are rows, but never open shifts. Rows that came with a pull don't
 * count: a new device would change its screen under the finger of whoever has just signed in.
 * `isKitchen`: cooks clock in there and sell nothing, so only a shift that was opened there asks for the next one.
 * null: it can't be told.
 */
export async function computeShiftClosed(isKitchen = false): Promise<boolean | null> {
  try {
    const hasBegun = isKitchen ? hasShiftOfTerminal() : hasOwnLog();
    return (await hasBegun) && !(await hasAnyUnendedShift());
  } catch {
    return null;
  }
}
