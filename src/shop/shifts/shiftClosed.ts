import { hasAnyUnendedShift, hasShiftLogOfDevice, hasShiftOfTerminal } from "../drawer/shiftLog";

/**
 * Whether a shift must be opened before this device sells. This is so if its shift log has rows, of
 * any branch, and no open shift. Clock-ins are such rows, too. Rows that were pulled from the
 * backend don't count: a new device would switch to the shift screen just after the first sign-in.
 * `isKitchen`: clock-ins don't count either, only a shift that was opened on this terminal, because
 * cooks sell nothing. Returns null if the log can't be read.
 */
export async function computeShiftClosed(isKitchen = false): Promise<boolean | null> {
  try {
    const hasBegun = isKitchen ? hasShiftOfTerminal() : hasShiftLogOfDevice();
    return (await hasBegun) && !(await hasAnyUnendedShift());
  } catch {
    return null;
  }
}
