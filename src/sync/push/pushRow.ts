import { type OutboxRow, staysOnDevice } from "../../backend/outbox/changedRows";
import { isAheadOfDrawer } from "../../backend/outbox/drawerLine";
import { bodyOf, identityOf } from "../../backend/outbox/itemBody";
import { setWatermark } from "../../backend/outbox/syncState";
import { queryFirst, run as runSql, type SqlValue, takeIn } from "../../base/db/database";
import { markClean } from "../../base/db/syncMarks";
import { ignoreFailure } from "../../base/failures";
import { isRecord, type JsonRecord, parseJson, readRecord, readText } from "../../base/reading";
import { isSafeAddress } from "../../base/safeAddress";
import { clientExpenseOf } from "../../shop/expenses/clientExpense";
import { classify409 } from "./conflict";
import { tablePushPath } from "./mapping/olderRoutes";
import type { PushOutcome } from "./pushOutcome";
import { isTrouble, type PushRun, startRun } from "./pushRequest";

const MEMBER_DEPOSIT = "tr_memberdeposit";
const EXPENSE = "tr_branchexpense";

/** Tells the backend that a row has changed; of money that moved, also how much. */
export async function pushPhysicalRow(
  row: OutboxRow,
  { send, terminal }: PushRun = startRun(),
): Promise<PushOutcome> {
  const { id, orderID, op } = row;
  const tableName = row.tableName ?? "";
  const path = tablePushPath(tableName);
  if (staysOnDevice(tableName)) {
    await setStatus(id, "lokal");
    return "skipped";
  }
  if (!path) return "skipped";

  const movesCash = op === "insert" && (tableName === MEMBER_DEPOSIT || tableName === EXPENSE);
  if (movesCash && (await isAheadOfDrawer(tableName, orderID))) return "skipped";
  const stored = readRecord(parseJson(row.payload));
  const toSend = Object.entries(stored).filter(([name]) => !name.startsWith("_"));
  const { _terminalCode, _branchId, _told } = stored;
  const madeAt = _terminalCode
    ? { terminalCode: readText(_terminalCode), branchId: readText(_branchId) }
    : terminal;
  const clientId = clientIdOf(row);
  try {
    const money = await readMoney(row);
    const change = {
      ...Object.fromEntries(toSend),
      ...money,
      table: tableName,
      rowId: orderID,
      op,
      clientId,
      ...identityOf(clientId, madeAt),
    };
    // Its money has gone out by itself before, under the same key.
    const body = isRecord(_told) ? bodyOf({ id: clientId, payload: _told }, madeAt) : change;
    const answer = await send({ path, body, idempotencyKey: clientId }, madeAt);
    const conflict = answer.status === 409 ? classify409(answer.body, clientId) : null;
    if (answer.ok || conflict?.kind === "duplicate") {
      await leaveQueue(row, readText(money.memberId));
      return "sent";
    }
    if (isTrouble(answer)) {
      await setStatus(id, "gagal");
      return "failed";
    }
    const _conflict409 = `409 ${conflict?.code}`.trim();
    const why = conflict ? { ...money, _conflict409 } : { _refused: answer.status };
    await setStatus(id, "gagal", { ...stored, ...why });
    return "refused";
  } catch {
    await setStatus(id, "gagal");
    return "failed";
  }
}

/** Money may have been posted before, by the screen where it moved, and is booked once under its own id. */
function clientIdOf({ id, tableName, orderID, op }: OutboxRow): string {
  const key = readText(orderID).trim();
  if (tableName === MEMBER_DEPOSIT) return key || id;
  return tableName === EXPENSE && op === "insert" ? clientExpenseOf(key).clientExpenseId || id : id;
}

/**
 * What the backend books. Every other change it reads from the sale itself. Rejects when the row can't
 * be read: without its amount it would be sent, and count as told.
 */
async function readMoney({ tableName, orderID, op }: OutboxRow): Promise<JsonRecord> {
  if (tableName === MEMBER_DEPOSIT) return filled(await queryFirst(DEPOSIT_ROW, [orderID]));
  // What comes later, such as an approval, moves no money.
  if (tableName !== EXPENSE || op !== "insert") return {};
  const { photoPath, ...expense } = filled(await queryFirst(EXPENSE_ROW, [orderID]));
  // A picture that is still on the device has no address for others.
  return isSafeAddress(readText(photoPath)) ? { ...expense, photoUrl: photoPath } : expense;
}

const DEPOSIT_ROW = `SELECT memberId, amount, trxType AS type, paymentMethod
  FROM tr_memberdeposit WHERE id = ?`;
const EXPENSE_ROW = `SELECT expenseDate AS date, coaId, coaName, amount, note, userId, photoPath
  FROM tr_branchexpense WHERE id = ?`;

function filled(row: Record<string, SqlValue> | null): JsonRecord {
  const isFilled = ([, value]: [string, SqlValue]) => value !== null && value !== "";
  return Object.fromEntries(Object.entries(row ?? {}).filter(isFilled));
}

/** All or nothing: a row that is gone from the queue while its source waits would stay so for ever. */
async function leaveQueue({ id, tableName, orderID }: OutboxRow, memberId: string): Promise<void> {
  await ignoreFailure("take a delivered row out of the queue", () =>
    takeIn(async (tx) => {
      const now = new Date().toISOString();
      await markClean(tableName, orderID, now, tx);
      if (memberId) {
        const waiting = await tx.queryFirst(
          "SELECT id FROM tr_memberdeposit WHERE memberId = ? AND syncDate IS NULL LIMIT 1",
          [memberId],
        );
        // The merchant's next answer holds it. Of what he has refused, he wouldn't tell by himself.
        if (!waiting) await markClean("ms_member", memberId, now, tx);
      }
      await setWatermark(tableName, { push: now }, tx);
      await tx.run("DELETE FROM tr_kvoprocessqueue WHERE id = ?", [id]);
    }),
  );
}

/** With a payload, that too. */
async function setStatus(
  id: string,
  status: OutboxRow["status"],
  payload?: JsonRecord | null,
): Promise<void> {
  await ignoreFailure("note how far a changed row has got", () =>
    runSql(
      `UPDATE tr_kvoprocessqueue SET status = ?, triedAt = ?, payload = COALESCE(?, payload)
       WHERE id = ?`,
      [status, new Date().toISOString(), payload ? JSON.stringify(payload) : null, id],
    ),
  );
}
