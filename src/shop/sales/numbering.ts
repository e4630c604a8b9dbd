/**
 * Issues sales numbers. The device counts them itself, for each terminal and day, so that it can
 * sell offline. If a sale fails, its number isn't issued again.
 */

import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";
import { getItem } from "../../base/store";
import { dbNowLocal } from "../../base/time/format";
import { getTerminal } from "../../session/binding";
import { normalizeTerminalCode, TERMINAL_CODE_RE } from "../../staff/terminal/terminalCode";

const UNBOUND_CODE = "terminal-unbound";

export function terminalUnboundError(): Error & { code: string } {
  return Object.assign(new Error("Terminal belum diklaim - klaim terminal dulu sebelum jualan."), {
    code: UNBOUND_CODE,
  });
}

export function isTerminalUnboundError(error: unknown): boolean {
  return error instanceof Error && "code" in error && error.code === UNBOUND_CODE;
}

/**
 * Whether this device can issue sales numbers. It needs a terminal with a valid code, and a branch;
 * a terminal that was only claimed by its code is enough. False until the stored terminal has been
 * read.
 */
export function isTerminalBound(): boolean {
  const { terminalCode, branchId } = getTerminal();
  return canIssueNumbers(normalizeTerminalCode(terminalCode), normalizeBranch(branchId));
}

const normalizeBranch = (branchId: string) =>
  String(branchId ?? "")
    .trim()
    .toUpperCase();
const canIssueNumbers = (code: string, branch: string) =>
  TERMINAL_CODE_RE.test(code) && branch !== "";

/**
 * Four characters of the device's id, or "0000" if it has none. They tell apart the numbers of two
 * devices that use the same terminal.
 */
export async function deviceTag(): Promise<string> {
  const deviceId = (await getItem("tamboru.device.id")) ?? "";
  return /^[0-9a-f]{16}$/.test(deviceId) ? deviceId.slice(0, 4).toUpperCase() : "0000";
}

export function nextSalesNum(): Promise<string> {
  const { branchId, terminalCode } = getTerminal();
  return nextDisplayNumber(branchId, terminalCode);
}

/**
 * Issues the next number of a terminal. Don't call it inside a transaction, because it starts its
 * own.
 */
export async function nextDisplayNumber(branchId: string, terminalCode: string): Promise<string> {
  const code = normalizeTerminalCode(terminalCode);
  const branch = normalizeBranch(branchId);
  if (!canIssueNumbers(code, branch)) throw terminalUnboundError();
  await initDb();
  const tag = await deviceTag();
  const day = dbNowLocal().slice(0, 10).replaceAll("-", "");
  const prefix = `TRX-${branch}-${code}-${day}-`;
  const count = await withTransaction(async (tx) => {
    const last = await findLastCount(tx, code, day);
    const next =
      last === null ? (await findHighestCount(tx, prefix, day)) + 1 : Math.max(1, last + 1);
    await tx.run(
      `INSERT INTO tr_sales_seq (terminalCode, ymd, lastN, deviceTag) VALUES (?, ?, ?, ?)
       ON CONFLICT(terminalCode, ymd) DO UPDATE SET
         lastN = excluded.lastN, deviceTag = excluded.deviceTag`,
      [code, day, next, tag],
    );
    return next;
  });
  return `${prefix}${String(count).padStart(4, "0")}-${tag}`;
}

/**
 * The last running number that this device has issued for the terminal on that day; null if it has
 * issued none.
 */
async function findLastCount(tx: Statements, code: string, day: string): Promise<number | null> {
  const row = await tx.queryFirst<{ lastN: number | null }>(
    "SELECT lastN FROM tr_sales_seq WHERE terminalCode = ? AND ymd = ?",
    [code, day],
  );
  if (!row) return null;
  const last = Number(row.lastN);
  return Number.isFinite(last) ? Math.round(last) : null;
}

/**
 * The highest running number among the day's saved sales of this terminal. Older sales numbers
 * don't name a terminal, so those of all terminals are included.
 */
async function findHighestCount(tx: Statements, prefix: string, day: string): Promise<number> {
  const olderForm = new RegExp(`^TRX-${day}-(\\d+)(-[A-Z])?$`);
  let highest = 0;
  await logIfItFails("read the day's highest number", async () => {
    const sales = await tx.query<{ salesNum: string }>(
      `SELECT salesNum FROM tr_saleshead
       WHERE salesNum BETWEEN ? AND ? OR salesNum BETWEEN ? AND ?`,
      [prefix, `${prefix}~`, `TRX-${day}-`, `TRX-${day}-~`],
    );
    for (const { salesNum } of sales) {
      const digits = salesNum.startsWith(prefix)
        ? salesNum.slice(prefix.length).split("-")[0]
        : olderForm.exec(salesNum)?.[1];
      if (digits && /^\d+$/.test(digits)) highest = Math.max(highest, Number(digits));
    }
  });
  return highest;
}

/** Like `nextSalesNum`, but tries again if another write blocked the database. */
export async function nextSalesNumRetry(attempts = 3): Promise<string> {
  return retryNumber(nextSalesNum, attempts);
}

/**
 * Calls `issue` until it returns a number, at most `attempts` times. Tries again if the database
 * was blocked or the number was taken, or if something other than an Error was thrown. After any
 * other error, it rejects without another try.
 */
export async function retryNumber(issue: () => Promise<string>, attempts: number): Promise<string> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await issue();
    } catch (error) {
      if (!(error instanceof Error)) {
        if (attempt >= attempts) throw new Error("gagal menerbitkan nomor display");
        continue;
      }
      const isBlocked = /unique|conflict|constraint|busy|locked/i.test(error.message);
      if (isTerminalUnboundError(error) || !isBlocked || attempt >= attempts) throw error;
    }
  }
}
