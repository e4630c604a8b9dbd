import { hasAnyUnendedShift, hasShiftLogOfDevice, hasShiftOfTerminal } from "../drawer/shiftLog";

/**
 * Whether the app must make the user open a shift: this till has no open shift in any branch, but
 * somebody has clocked in or opened a shift on this device before. So a new device doesn't show the
 * shift screen right after the first sign-in. `isKitchen`: clocking in isn't enough. A shift must
 * have been opened while the device was bound to this terminal, because cooks sell nothing. Returns
 * null if the log can't be read.
 */
export async function computeShiftClosed(isKitchen = false): Promise<boolean | null> {
  try {
    const hasBegun = isKitchen ? hasShiftOfTerminal() : hasShiftLogOfDevice();
    return (await hasBegun) && !(await hasAnyUnendedShift());
  } catch {
    return null;
  }
}
