/**
 * Selling needs an open shift. This looks at the branch's shifts alone; whether the navigation
 * leads to the shift screen first is told by `computeShiftClosed`, which counts those of any branch.
 */

import { readWhole } from "../../base/reading";
import {
  findBranchShift,
  findCurrentShift,
  hasBranchLog,
  isLogEmpty,
  isShiftOpen,
} from "./shiftLog";

export type ShiftStatus = {
  open: boolean;
  clockIn: string | null;
  /** The cash that the shift began with. */
  cashInDrawer: number;
  /** The shift log can't be read. */
  dbError?: true;
};

const CLOSED: ShiftStatus = { open: false, clockIn: null, cashInDrawer: 0 };

/** null while nothing stands in the shift log. Never fails. */
export async function getShiftStatus(): Promise<ShiftStatus | null> {
  try {
    const shift = await findCurrentShift();
    if (!shift) return (await isLogEmpty()) ? null : CLOSED;
    const { clockIn, cashInDrawer } = shift;
    return { open: isShiftOpen(shift), clockIn, cashInDrawer: readWhole(cashInDrawer) };
  } catch {
    return { ...CLOSED, dbError: true };
  }
}

export type CashierShiftState = { open: boolean; hasHistory: boolean };

/**
 * Whether the cashier may take orders: the branch has an open shift, or has never had any. Staff who have
 * only clocked in have opened none. null when there is no history, or it can't be read.
 */
export async function loadShiftState(): Promise<CashierShiftState | null> {
  try {
    const shift = await findBranchShift();
    if (shift) return { open: isShiftOpen(shift), hasHistory: true };
    return (await hasBranchLog()) ? { open: false, hasHistory: true } : null;
  } catch {
    return null;
  }
}

export async function hasOpenShift(): Promise<boolean> {
  return (await getShiftStatus())?.open ?? false;
}

/** Why nothing can be sold: there never was a shift, none is open, or nobody can tell. */
export type ShiftBlockKind = "fresh" | "closed" | "db-error";

/** null when a shift is open. */
export async function getShiftBlockKind(): Promise<ShiftBlockKind | null> {
  const status = await getShiftStatus();
  if (!status) return "fresh";
  if (status.dbError) return "db-error";
  return status.open ? null : "closed";
}

/** Without an open shift, says so and leads to the screen that opens one. */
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
