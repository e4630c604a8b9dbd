import { mustCashAwaitDrawer } from "../../backend/outbox/cashSendOrder";
import type { OutboxRow } from "../../backend/outbox/changedRows";
import { requestBodyOf, requestIdentityOf } from "../../backend/outbox/itemBody";
import { staysOnDevice } from "../../backend/outbox/localRows";
import { setWatermark } from "../../backend/outbox/syncState";
import {
  queryFirst,
  run as runSql,
  type SqlValue,
  withPullTransaction,
} from "../../base/db/database";
import { markClean } from "../../base/db/syncMarks";
import { logIfItFails } from "../../base/failures";
import { isRecord, type JsonRecord, parseJson, readRecord, readText } from "../../base/reading";
import { isSafeUrl } from "../../base/safeAddress";
import { expenseIdAndKindOf } from "../../shop/expenses/expenseIdAndKind";
import { classify409 } from "./conflict";
import { tablePushPath } from "./mapping/olderRoutes";
import type { PushOutcome } from "./pushOutcome";
import { isGeneralFailure, type PushRun, startPushRun } from "./pushRequest";

const MEMBER_DEPOSIT = "tr_memberdeposit";
const EXPENSE = "tr_branchexpense";

/**
 * Reports a changed database row to the backend, with the amount if it is a deposit or a new
 * expense.
 */
export async function pushPhysicalRow(
  row: OutboxRow,
  { send, terminal }: PushRun = startPushRun(),
): Promise<PushOutcome> {
  const { id, orderID, op } = row;
  const tableName = row.tableName ?? "";
  const path = tablePushPath(tableName);
  if (staysOnDevice(tableName)) {
    await setStatus(id, "lokal");
    return "skipped";
  }
  if (!path) return "skipped";

  const isCashMovement = op === "insert" && (tableName === MEMBER_DEPOSIT || tableName === EXPENSE);
  if (isCashMovement && (await mustCashAwaitDrawer(tableName, orderID))) return "skipped";
  const stored = readRecord(parseJson(row.payload));
  const toSend = Object.entries(stored).filter(([name]) => !name.startsWith("_"));
  const { _terminalCode, _branchId, _told } = stored;
  const madeAt = _terminalCode
    ? { terminalCode: readText(_terminalCode), branchId: readText(_branchId) }
    : terminal;
  const clientId = clientIdOf(row);
  try {
    const money = await readMovedMoney(row);
    const change = {
      ...Object.fromEntries(toSend),
      ...money,
      table: tableName,
      rowId: orderID,
      op,
      clientId,
      ...requestIdentityOf(clientId, madeAt),
    };
    // The deposit or expense was already sent directly. The same key needs the same body.
    const body = isRecord(_told) ? requestBodyOf({ id: clientId, payload: _told }, madeAt) : change;
    const answer = await send({ path, body, idempotencyKey: clientId }, madeAt);
    const conflict = answer.status === 409 ? classify409(answer.body, clientId) : null;
    if (answer.ok || conflict?.kind === "duplicate") {
      await dequeueRow(row, readText(money.memberId));
      return "sent";
    }
    if (isGeneralFailure(answer)) {
      await setStatus(id, "gagal");
      return "failed";
    }
    const _conflict409 = `409 ${conflict?.code}`.trim();
    const reason = conflict ? { ...money, _conflict409 } : { _refused: answer.status };
    await setStatus(id, "gagal", { ...stored, ...reason });
    return "refused";
  } catch {
    await setStatus(id, "gagal");
    return "failed";
  }
}

/**
 * Returns the key under which the backend books the row. For a deposit or expense it is that of the
 * direct request, so that it isn't booked twice.
 */
function clientIdOf({ id, tableName, orderID, op }: OutboxRow): string {
  const key = readText(orderID).trim();
  if (tableName === MEMBER_DEPOSIT) return key || id;
  return tableName === EXPENSE && op === "insert"
    ? expenseIdAndKindOf(key).clientExpenseId || id
    : id;
}

/**
 * Reads the amount and the other fields of a deposit or a new expense. Returns an empty record for
 * other rows, most of which the backend gets with their sale. Rejects if the row can't be read.
 * Otherwise it would be sent without its amount, and count as sent.
 */
async function readMovedMoney({ tableName, orderID, op }: OutboxRow): Promise<JsonRecord> {
  if (tableName === MEMBER_DEPOSIT)
    return withoutEmptyValues(await queryFirst(DEPOSIT_ROW, [orderID]));
  // Later changes of an expense, such as an approval, don't move money.
  if (tableName !== EXPENSE || op !== "insert") return {};
  const { photoPath, ...expense } = withoutEmptyValues(await queryFirst(EXPENSE_ROW, [orderID]));
  // A photo that is still on this device has no address that the backend could open.
  return isSafeUrl(readText(photoPath)) ? { ...expense, photoUrl: photoPath } : expense;
}

const DEPOSIT_ROW = `SELECT memberId, amount, trxType AS type, paymentMethod
  FROM tr_memberdeposit WHERE id = ?`;
const EXPENSE_ROW = `SELECT expenseDate AS date, coaId, coaName, amount, note, userId, photoPath
  FROM tr_branchexpense WHERE id = ?`;

function withoutEmptyValues(row: Record<string, SqlValue> | null): JsonRecord {
  const isFilled = ([, value]: [string, SqlValue]) => value !== null && value !== "";
  return Object.fromEntries(Object.entries(row ?? {}).filter(isFilled));
}

/**
 * Deletes a sent row from the queue and marks its data as synced. Both happen in one transaction:
 * without its row in the queue, unsynced data would stay so for ever.
 */
async function dequeueRow({ id, tableName, orderID }: OutboxRow, memberId: string): Promise<void> {
  await logIfItFails("delete a sent row from the queue", () =>
    withPullTransaction(async (tx) => {
      const now = new Date().toISOString();
      await markClean(tableName, orderID, now, tx);
      if (memberId) {
        const unsyncedDeposit = await tx.queryFirst(
          "SELECT id FROM tr_memberdeposit WHERE memberId = ? AND syncDate IS NULL LIMIT 1",
          [memberId],
        );
        // The next pull contains the member's balance with this deposit. If the backend had refused
        // a deposit, it wouldn't. Then the member stays unsynced, so that a pull of the whole list
        // corrects the balance.
        if (!unsyncedDeposit) await markClean("ms_member", memberId, now, tx);
      }
      await setWatermark(tableName, { push: now }, tx);
      await tx.run("DELETE FROM tr_kvoprocessqueue WHERE id = ?", [id]);
    }),
  );
}

/**
 * Stores the row's status and the time of the attempt. `payload`: replaces the stored one if given.
 */
async function setStatus(
  id: string,
  status: OutboxRow["status"],
  payload?: JsonRecord | null,
): Promise<void> {
  await logIfItFails("store the status of a changed row", () =>
    runSql(
      `UPDATE tr_kvoprocessqueue SET status = ?, triedAt = ?, payload = COALESCE(?, payload)
       WHERE id = ?`,
      [status, new Date().toISOString(), payload ? JSON.stringify(payload) : null, id],
    ),
  );
}
