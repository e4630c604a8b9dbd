import { storeEntry } from "../../backend/outbox/storedEntries";
import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { withTransaction } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { tr } from "../../base/i18n/lookup";
import { getTerminal } from "../../session/binding";
import { getSession } from "../../session/session";
import { digitsOf } from "../../staff/pins/digits";
import { findOpenShift, hasClockedInToday } from "../drawer/shiftLog";
import { createOpeningEntries, sendShiftOpening } from "./sendShiftChanges";
import { notifyShiftChanged } from "./shiftChanges";
import { findActingUser, type PinEntry, type ShiftRefusal } from "./shiftPin";

type ShiftOpening = PinEntry & { openingCash: number; note: string };

/**
 * The result of opening or closing a shift. After a failure, `message` has the reason. It is empty
 * if the user has closed the PIN's sheet.
 */
export type ShiftOutcome = { ok: true } | ShiftRefusal;

const refuse = (message: string): ShiftRefusal => ({ ok: false, message });

/**
 * Opens a shift with the cash that was counted in the drawer. The backend is informed afterwards,
 * in the background.
 */
export async function openShift(opening: ShiftOpening): Promise<ShiftOutcome> {
  const { pin, isWanted = () => true, openingCash, note } = opening;
  const digits = digitsOf(pin);
  if (digits === "") return refuse(tr("shf_err_pin"));
  try {
    if (await findOpenShift()) return refuse(tr("shf_double_open"));
    const acting = await findActingUser(digits, "shf_pin_offline_unknown");
    if (!acting.ok) return acting;
    if (!(await hasClockedInToday(acting.userId))) {
      const { isJudgedHere } = acting;
      return { ...refuse(tr("shf_att_link")), needsAttendance: true, isJudgedHere };
    }
    if (!isWanted()) return refuse("");
    await storeShiftOpening(acting.userId, openingCash, note.trim());
  } catch {
    return refuse(tr("shf_open_failed"));
  }
  logIfItFails("report an opened shift", notifyShiftChanged);
  return { ok: true };
}

/** Stores the new shift, and then sends it to the backend without waiting for the response. */
async function storeShiftOpening(openedBy: string, cash: number, note: string) {
  const now = new Date();
  const shiftId = `shift-${now.getTime()}`;
  const at = now.toISOString();
  const { branchId, terminalCode } = getTerminal();
  const session = getSession();
  const opening = createOpeningEntries({ shiftId, cash, note });
  await withTransaction(async (tx) => {
    await tx.run(
      `INSERT INTO tr_shiftlog (id, branchId, terminalId, userId, cashierName, shiftName, clockIn,
         clockOut, cashInDrawer, totalSales, status, syncDate)
       VALUES (?, ?, ?, ?, ?, 'Shift', ?, NULL, ?, 0, 'open', NULL)`,
      [
        shiftId,
        branchId || null,
        terminalCode || null,
        openedBy,
        session?.name || session?.username || "",
        at,
        cash,
      ],
    );
    const outbox = createTransactionOutbox(tx);
    await outbox.add("tr_shiftlog", shiftId, "insert");
    const shift = { shiftId, openedBy: openedBy || null, cashInDrawer: cash, note: note || null };
    await outbox.addEntry("other", { op: "shift-open", ...shift, at });
    for (const item of Object.values(opening)) await storeEntry(item, tx);
    tx.afterCommit(() => sendShiftOpening(opening));
  });
}
