import { hasAnyUnendedShift, hasShiftLogOfDevice, hasShiftOfTerminal } from "../drawer/shiftLog";

/**
 * Whether the app must ask for the next shift: this device's shift log has entries, but no open
 * shift. Entries of any branch count, and clock-ins, too. Entries that were pulled from the backend
 * don't: a new device would show the shift screen just after the first sign-in. `isKitchen`: only a
 * shift that was opened on this terminal counts, because cooks sell nothing. Returns null if the
 * log can't be read.
 */
export async function computeShiftClosed(isKitchen = false): Promise<boolean | null> {
  try {
    const hasBegun = isKitchen ? hasShiftOfTerminal() : hasShiftLogOfDevice();
    return (await hasBegun) && !(await hasAnyUnendedShift());
  } catch {
    return null;
  }
}
