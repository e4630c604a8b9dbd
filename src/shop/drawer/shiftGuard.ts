/**
 * Checks whether this till has an open shift in its branch. Open shifts of other branches don't
 * count here. They do in `computeShiftClosed`, which decides whether the app makes the user open a
 * shift.
 */

import { readWhole } from "../../base/reading";
import {
  findOpenOrNewestBranchShift,
  findOpenOrNewestShift,
  hasShiftLogOfBranch,
  isShiftLogEmpty,
  isShiftOpen,
} from "./shiftLog";

export type ShiftStatus = {
  open: boolean;
  clockIn: string | null;
  /** The cash in the drawer when the shift began. */
  cashInDrawer: number;
  /** Set if the shift log can't be read. */
  dbError?: true;
};

const CLOSED: ShiftStatus = { open: false, clockIn: null, cashInDrawer: 0 };

/**
 * The state of this till's open shift, else of its newest one. Null if the shift log is empty.
 * Never rejects.
 */
export async function getShiftStatus(): Promise<ShiftStatus | null> {
  try {
    const shift = await findOpenOrNewestShift();
    if (!shift) return (await isShiftLogEmpty()) ? null : CLOSED;
    const { clockIn, cashInDrawer } = shift;
    return { open: isShiftOpen(shift), clockIn, cashInDrawer: readWhole(cashInDrawer) };
  } catch {
    return { ...CLOSED, dbError: true };
  }
}

export type CashierShiftState = { open: boolean; hasHistory: boolean };

/**
 * Whether this till has an open shift in this branch. Clocking in doesn't open a shift. Returns
 * null if the branch has no entry in the shift log, or if the log can't be read. In both cases, the
 * cashier screen takes orders without a shift.
 */
export async function loadShiftState(): Promise<CashierShiftState | null> {
  try {
    const shift = await findOpenOrNewestBranchShift();
    if (shift) return { open: isShiftOpen(shift), hasHistory: true };
    return (await hasShiftLogOfBranch()) ? { open: false, hasHistory: true } : null;
  } catch {
    return null;
  }
}

export async function hasOpenShift(): Promise<boolean> {
  return (await getShiftStatus())?.open ?? false;
}

/**
 * Why no open shift was found. "fresh": the shift log is empty, as on a new device. "closed": no
 * shift is open. "db-error": the shift log can't be read.
 */
export type ShiftBlockKind = "fresh" | "closed" | "db-error";

/** Why no open shift was found; null if a shift is open. */
export async function getShiftBlockKind(): Promise<ShiftBlockKind | null> {
  const status = await getShiftStatus();
  if (!status) return "fresh";
  if (status.dbError) return "db-error";
  return status.open ? null : "closed";
}

/**
 * Returns whether a shift is open. If not, it shows `message` and opens the shift screen. If the
 * shift log can't be read, it only shows `dbErrorMessage`.
 */
export async function ensureShiftOpen(
  navigation: { navigate: (route: "Shift") => void } | undefined,
  message: string,
  showMessage?: (message: string) => void,
  dbErrorMessage = message,
): Promise<boolean> {
  const kind = await getShiftBlockKind();
  if (kind === null) return true;
  showMessage?.(kind === "db-error" ? dbErrorMessage : message);
  if (kind !== "db-error") navigation?.navigate("Shift");
  return false;
}
