import { initDb, queryFirst, run } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import {
  DEMO_BRANCH_ID,
  DEMO_CASHIER_ID,
  DEMO_SHIFT_ID,
  DEMO_TERMINAL_ID,
} from "../../base/seedIds";
import { getTerminal } from "../../session/binding";
import { notifyShiftChanged } from "../../shop/shifts/shiftChanges";

export const DEMO_SHIFT = { id: DEMO_SHIFT_ID, shiftName: "Shift Pagi" };

const IS_OPEN = "clockOut IS NULL AND (status IS NULL OR status <> 'absen')";

/**
 * Opens a demo shift, so that users can sell on a new device without opening one. Does nothing if
 * another shift is open, or if the demo shift was closed before. If the device belongs to another
 * branch than the demo one, closes the demo shift instead.
 */
export async function seedDemoShift(now: string): Promise<void> {
  if (!isOutsideDemoBranch()) {
    await run(
      `INSERT OR IGNORE INTO tr_shiftlog (id, shiftName, branchId, terminalId, userId, clockIn,
         cashInDrawer, totalSales, cashActual, cashDiff, status, syncDate)
       SELECT ?, ?, ?, ?, ?, ?, 200000, 0, 0, 0, 'open', ?
       WHERE NOT EXISTS (SELECT 1 FROM tr_shiftlog WHERE ${IS_OPEN})`,
      [
        DEMO_SHIFT.id,
        DEMO_SHIFT.shiftName,
        DEMO_BRANCH_ID,
        DEMO_TERMINAL_ID,
        DEMO_CASHIER_ID,
        `${now.slice(0, 10)} 08:00:00`,
        now,
      ],
    );
  }
  // The device may have been bound to a terminal meanwhile.
  await closeDemoShift();
}

/** Returns the id of the open shift; that of the demo shift if none is open. */
export async function findDemoSalesShift(): Promise<string> {
  const open = await queryFirst<{ id: string }>(`SELECT id FROM tr_shiftlog WHERE ${IS_OPEN}`);
  return open?.id ?? DEMO_SHIFT.id;
}

/**
 * Closes the demo shift if the device belongs to another branch than the demo one. Nobody there
 * could close it or open another shift. Call it when the session or the binding changes. Never
 * rejects.
 */
export async function closeDemoShift(): Promise<void> {
  if (!isOutsideDemoBranch()) return;
  await logIfItFails("close the demo shift", async () => {
    await initDb();
    const { changes } = await run(
      "UPDATE tr_shiftlog SET status = 'closed', clockOut = ? WHERE id = ? AND clockOut IS NULL",
      [new Date().toISOString(), DEMO_SHIFT.id],
    );
    if (changes > 0) notifyShiftChanged();
  });
}

function isOutsideDemoBranch(): boolean {
  const branchId = getTerminal().branchId;
  return branchId !== "" && branchId !== DEMO_BRANCH_ID;
}
