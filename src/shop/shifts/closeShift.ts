import { storeEntry } from "../../backend/outbox/storedEntries";
import {
  createTransactionOutbox,
  type TransactionOutbox,
} from "../../backend/outbox/transactionOutbox";
import { type Statements, withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { logIfItFails } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { readWhole } from "../../base/reading";
import { getSession } from "../../session/session";
import { hasEverClockedIn, type Shift } from "../drawer/shiftLog";
import type { ShiftOutcome } from "./openShift";
import { createClosingEntries, sendShiftClosing } from "./sendShiftChanges";
import { calculateExpectedCash, loadPaymentTotals, type ShiftCash } from "./shiftCash";
import { notifyShiftChanged } from "./shiftChanges";
import { findActingUser, type PinEntry, type ShiftRefusal } from "./shiftPin";

type ShiftClosing = PinEntry & {
  /** The drawer's figures that were shown when it was counted. */
  cash: ShiftCash;
  countedCash: number;
  note: string;
};

const refuse = (message: string): ShiftRefusal => ({ ok: false, message });

/**
 * Closes the open shift with the cash that was counted in its drawer. The backend is informed
 * afterwards, in the background.
 */
export async function closeShift(asked: ShiftClosing): Promise<ShiftOutcome> {
  const { pin, isWanted = () => true, ...closing } = asked;
  const closer = await findActingUser(pin, "endshift_pin_unknown");
  if (!closer.ok) return closer;
  const closedBy = closer.userId.trim();
  if (!(await hasEverClockedIn(closedBy).catch(() => false))) {
    const { isJudgedHere } = closer;
    return { ...refuse(tr("endshift_no_attendance")), needsAttendance: true, isJudgedHere };
  }
  const shift = closing.cash.openShift;
  if (!shift) return refuse(tr("endshift_no_open"));
  const { countedCash, note } = closing;
  const counted = { shiftId: shift.id, cash: countedCash, note: note.trim() };
  const told = createClosingEntries(counted, isOfSession(shift));
  if (!isWanted()) return refuse("");
  let notes: TransactionOutbox | null;
  try {
    notes = await withTransaction(async (tx) => {
      const written = await writeClose(shift, { ...closing, closedBy }, tx);
      if (written) await storeEntry(told.count, tx);
      if (written && told.clockOut) await storeEntry(told.clockOut, tx);
      return written;
    });
  } catch {
    return refuse(tr("shift_db_error"));
  }
  if (!notes) return refuse(tr("endshift_no_open"));
  logIfItFails("queue a closed shift", notes.queue);
  void sendShiftClosing(told);
  logIfItFails("report a closed shift", notifyShiftChanged);
  return { ok: true };
}

/**
 * Whether the shift belongs to the signed-in user: they opened it with their PIN, or were signed in
 * when a colleague did so. Also true if the shift has no names.
 */
function isOfSession({ userId, cashierName }: Shift): boolean {
  const { userId: id, username, name } = getSession() ?? {};
  const named = [userId, cashierName].filter(Boolean);
  return named.length === 0 || named.some((each) => [id, username, name].includes(each ?? ""));
}

type Closing = Omit<ShiftClosing, keyof PinEntry> & { closedBy: string };

/**
 * Stores the end of the shift, with the totals of each payment method. Returns null if the shift
 * was already closed.
 */
async function writeClose(
  shift: Shift,
  { cash, countedCash, note, closedBy }: Closing,
  tx: Statements,
): Promise<TransactionOutbox | null> {
  const at = new Date().toISOString();
  const cashExpected = calculateExpectedCash(cash);
  const diff = countedCash - cashExpected;
  const { changes } = await tx.run(
    `UPDATE tr_shiftlog SET clockOut = ?, totalSales = ?, cashActual = ?, cashDiff = ?,
       status = 'closed', syncDate = NULL WHERE id = ? AND status = 'open'`,
    [at, cash.cashSales, countedCash, diff, shift.id],
  );
  if (changes === 0) return null;
  const details = (await loadPaymentTotals(shift, tx)).map(({ method, amount, count }) => ({
    id: `sd-${Date.now()}-${Math.floor(Math.random() * 1_000_000)}`,
    shiftId: shift.id,
    paymentMethod: method ?? "-",
    totalAmount: readWhole(amount),
    totalTrx: count,
  }));
  await insertRecords(tx, "tr_shiftlogdetail", details);
  const notes = createTransactionOutbox(tx);
  for (const { id } of details) await notes.add("tr_shiftlogdetail", id, "insert");
  await notes.add("tr_shiftlog", shift.id, "update");
  const closing = { shiftId: shift.id, closedBy, cashExpected, cashCounted: countedCash, diff };
  await notes.owe("other", { op: "shift-close", ...closing, note: note.trim() || null, at });
  return notes;
}
