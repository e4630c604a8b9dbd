import { storeEntry } from "../../backend/outbox/storedEntries";
import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { type Transaction, withTransaction } from "../../base/db/database";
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
export async function closeShift(request: ShiftClosing): Promise<ShiftOutcome> {
  const { pin, isWanted = () => true, ...closing } = request;
  const acting = await findActingUser(pin, "endshift_pin_unknown");
  if (!acting.ok) return acting;
  const closedBy = acting.userId.trim();
  if (!(await hasEverClockedIn(closedBy).catch(() => false))) {
    const { isJudgedHere } = acting;
    return { ...refuse(tr("endshift_no_attendance")), needsAttendance: true, isJudgedHere };
  }
  const shift = closing.cash.openShift;
  if (!shift) return refuse(tr("endshift_no_open"));
  const { countedCash, note } = closing;
  const counted = { shiftId: shift.id, cash: countedCash, note: note.trim() };
  const entries = createClosingEntries(counted, isOfSignedInUser(shift));
  if (!isWanted()) return refuse("");
  let isClosed: boolean;
  try {
    isClosed = await withTransaction(async (tx) => {
      if (!(await storeShiftClosing(shift, { ...closing, closedBy }, tx))) return false;
      await storeEntry(entries.count, tx);
      if (entries.clockOut) await storeEntry(entries.clockOut, tx);
      tx.afterCommit(() => sendShiftClosing(entries));
      return true;
    });
  } catch {
    return refuse(tr("shift_db_error"));
  }
  if (!isClosed) return refuse(tr("endshift_no_open"));
  logIfItFails("report a closed shift", notifyShiftChanged);
  return { ok: true };
}

/**
 * Whether the shift belongs to the signed-in user: they opened it with their PIN, or were signed in
 * when a colleague did so. Also true if the shift has no names.
 */
function isOfSignedInUser({ userId, cashierName }: Shift): boolean {
  const { userId: id, username, name } = getSession() ?? {};
  const named = [userId, cashierName].filter(Boolean);
  return named.length === 0 || named.some((each) => [id, username, name].includes(each ?? ""));
}

type Closing = Omit<ShiftClosing, keyof PinEntry> & { closedBy: string };

/**
 * Stores the end of the shift, with the totals of each payment method. Returns false if the shift
 * was already closed.
 */
async function storeShiftClosing(
  shift: Shift,
  { cash, countedCash, note, closedBy }: Closing,
  tx: Transaction,
): Promise<boolean> {
  const at = new Date().toISOString();
  const cashExpected = calculateExpectedCash(cash);
  const diff = countedCash - cashExpected;
  const { changes } = await tx.run(
    `UPDATE tr_shiftlog SET clockOut = ?, totalSales = ?, cashActual = ?, cashDiff = ?,
       status = 'closed', syncDate = NULL WHERE id = ? AND status = 'open'`,
    [at, cash.cashSales, countedCash, diff, shift.id],
  );
  if (changes === 0) return false;
  const details = (await loadPaymentTotals(shift, tx)).map(({ method, amount, count }) => ({
    id: `sd-${Date.now()}-${Math.floor(Math.random() * 1_000_000)}`,
    shiftId: shift.id,
    paymentMethod: method ?? "-",
    totalAmount: readWhole(amount),
    totalTrx: count,
  }));
  await insertRecords(tx, "tr_shiftlogdetail", details);
  const outbox = createTransactionOutbox(tx);
  for (const { id } of details) await outbox.add("tr_shiftlogdetail", id, "insert");
  await outbox.add("tr_shiftlog", shift.id, "update");
  const closing = { shiftId: shift.id, closedBy, cashExpected, cashCounted: countedCash, diff };
  await outbox.addEntry("other", { op: "shift-close", ...closing, note: note.trim() || null, at });
  return true;
}
