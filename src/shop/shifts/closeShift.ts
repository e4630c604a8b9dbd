import { enqueueOutboxPhysical, type RowChange } from "../../backend/outbox/changedRows";
import { enqueueSync } from "../../backend/outbox/outbox";
import { type Statements, withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { tr } from "../../base/i18n/lookup";
import { ignoreFailure } from "../../base/listeners";
import { readWhole } from "../../base/reading";
import type { ShiftOutcome } from "./openShift";
import { expectedCash, loadTenders, type ShiftCash } from "./shiftCash";
import { notifyShiftChanged } from "./shiftChanges";
import { hasEverClockedIn, type Shift } from "./shiftLog";
import { findActingUser } from "./shiftPin";
import { tellOfClosing } from "./tellBackend";

export type ShiftClosing = {
  pin: string;
  /** What somebody saw when they counted the drawer. */
  cash: ShiftCash;
  countedCash: number;
  note: string;
};

const refuse = (message: string): ShiftOutcome => ({ ok: false, message });

/** Ends the open shift with what was counted in its drawer. The backend hears of it afterwards. */
export async function closeShift({ pin, ...closing }: ShiftClosing): Promise<ShiftOutcome> {
  const closer = await findActingUser(pin, "endshift_pin_unknown");
  if (!closer.ok) return closer;
  const closedBy = closer.userId.trim();
  if (!(await isStaff(closedBy))) return refuse(tr("endshift_no_attendance"));
  const shift = closing.cash.openShift;
  if (!shift) return refuse(tr("endshift_no_open"));
  const at = new Date().toISOString();
  let rows: ChangedRow[] | null;
  try {
    rows = await withTransaction((tx) => writeClose(shift, { ...closing, at }, tx));
  } catch {
    return refuse(tr("shift_db_error"));
  }
  if (!rows) return refuse(tr("endshift_no_open"));
  queueClose(shift.id, rows, { ...closing, closedBy, at });
  const { countedCash, note } = closing;
  void tellOfClosing({ shiftId: shift.id, countedCash, note: note.trim() });
  ignoreFailure(notifyShiftChanged);
  return { ok: true };
}

async function isStaff(user: string): Promise<boolean> {
  return user !== "" && (await hasEverClockedIn(user).catch(() => false));
}

type Closing = Omit<ShiftClosing, "pin"> & { at: string };

type ChangedRow = { table: string; rowId: string; op: RowChange };

/** null: somebody has closed it already. */
async function writeClose(
  shift: Shift,
  { cash, countedCash, at }: Closing,
  tx: Statements,
): Promise<ChangedRow[] | null> {
  const { changes } = await tx.run(
    `UPDATE tr_shiftlog SET clockOut = ?, totalSales = ?, cashActual = ?, cashDiff = ?,
       status = 'closed', syncDate = NULL WHERE id = ? AND status = 'open'`,
    [at, cash.cashSales, countedCash, countedCash - expectedCash(cash), shift.id],
  );
  if (changes === 0) return null;
  const details = (await loadTenders(shift, tx)).map(({ method, amount, count }) => ({
    id: `sd-${Date.now()}-${Math.floor(Math.random() * 1_000_000)}`,
    shiftId: shift.id,
    paymentMethod: method ?? "-",
    totalAmount: readWhole(amount),
    totalTrx: count,
  }));
  await insertRecords(tx, "tr_shiftlogdetail", details);
  const rows: ChangedRow[] = [
    ...details.map(({ id }) => ({ table: "tr_shiftlogdetail", rowId: id, op: "insert" as const })),
    { table: "tr_shiftlog", rowId: shift.id, op: "update" },
  ];
  for (const { table, rowId, op } of rows) await enqueueOutboxPhysical(table, rowId, op, tx);
  return rows;
}

function queueClose(
  shiftId: string,
  rows: ChangedRow[],
  { cash, countedCash, note, closedBy, at }: Closing & { closedBy: string },
): void {
  for (const row of rows) enqueueSync("other", row);
  enqueueSync("other", {
    op: "shift-close",
    shiftId,
    closedBy,
    cashExpected: expectedCash(cash),
    cashCounted: countedCash,
    diff: countedCash - expectedCash(cash),
    note: note.trim() || null,
    at,
  });
}
