import { enqueueOutbox, enqueueSync } from "../../backend/outbox/outbox";
import { run } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { ignoreFailure } from "../../base/listeners";
import { getTerminal } from "../../session/server";
import { getSession } from "../../session/session";
import { digitsOf } from "../../staff/pins/digits";
import { notifyShiftChanged } from "./shiftChanges";
import { hasAnyOpenShift, hasClockedInToday } from "./shiftLog";
import { type Acting, findActingUser } from "./shiftPin";
import { tellOfOpening } from "./tellBackend";

export type ShiftOpening = { pin: string; openingCash: number; note: string };

/** A message tells why no shift was opened. */
export type ShiftOutcome = { ok: true } | Extract<Acting, { ok: false }>;

const refuse = (message: string): ShiftOutcome => ({ ok: false, message });

/** Opens a shift with the cash that lies in the drawer. The backend hears of it afterwards. */
export async function openShift({ pin, openingCash, note }: ShiftOpening): Promise<ShiftOutcome> {
  const digits = digitsOf(pin);
  if (digits === "") return refuse(tr("shf_err_pin"));
  try {
    if (await hasAnyOpenShift()) return refuse(tr("shf_double_open"));
    const acting = await findActingUser(digits, "shf_pin_offline_unknown");
    if (!acting.ok) return acting;
    if (!(await hasClockedInToday(acting.userId))) return refuse(tr("shf_att_link"));
    const shiftId = await writeShift(acting.userId, openingCash, note.trim());
    void tellOfOpening({ shiftId, openingCash, note: note.trim() });
  } catch {
    return refuse(tr("shf_open_failed"));
  }
  ignoreFailure(notifyShiftChanged);
  return { ok: true };
}

async function writeShift(openedBy: string, cash: number, note: string): Promise<string> {
  const now = new Date();
  const shiftId = `shift-${now.getTime()}`;
  const at = now.toISOString();
  const { branchId, terminalCode } = getTerminal();
  const session = getSession();
  await run(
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
  await enqueueOutbox("tr_shiftlog", shiftId, "insert").catch(() => {});
  const opening = {
    shiftId,
    openedBy: openedBy || null,
    cashInDrawer: cash,
    note: note || null,
    at,
  };
  enqueueSync("other", { op: "shift-open", ...opening });
  return shiftId;
}
