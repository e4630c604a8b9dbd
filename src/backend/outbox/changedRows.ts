/** The queue of changed database rows. A row is removed when the backend has accepted it. */

import {
  getDb,
  query,
  queryFirst,
  run,
  type SqlValue,
  type Statements,
  withTransaction,
} from "../../base/db/database";
import type { SqlFor } from "../../base/db/sqlFor";
import { markClean, markDirty } from "../../base/db/syncMarks";
import { logAndReturn, logIfItFails } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import type { JsonRecord } from "../../base/reading";
import { listAddressesOfCurrentServer } from "../../session/server";
import { isMasterData } from "./localRows";
import type { EntryOrigin } from "./outboxItem";
import { recordRowChange } from "./rowChanges";

export type RowOperation = "insert" | "update" | "delete";

export type OutboxRow = {
  id: string;
  /** The key of the changed row. The parts of a composite key are joined by ":". */
  orderID: string;
  serverID: string;
  tableName: string;
  op: string;
  /**
   * JSON. Fields whose name begins with "_" are notes for the push, for example about the terminal
   * in whose name the row is sent.
   */
  payload: string;
  /** Queued, failed, or not meant for the backend. */
  status: "antre" | "gagal" | "lokal";
  createdAt: string;
  /** When a push last tried to send it; null if none has. */
  triedAt: string | null;
};

/**
 * Queues a changed row for the next push. Rows of some tables are never sent (`staysOnDevice`).
 * With `tx` it rejects on failure, so that the change is rolled back; without `tx` it never
 * rejects. `notes`: more fields for the payload, whose names begin with "_".
 */
export async function enqueueOutboxPhysical(
  table: string,
  rowKey: string,
  op: RowOperation,
  tx?: Statements,
  notes: JsonRecord = {},
): Promise<void> {
  const on = tx ?? getDb();
  const queued = on.run(
    `INSERT INTO tr_kvoprocessqueue
       (id, orderID, serverID, tableName, op, payload, status, createdAt)
     VALUES (?, ?, '', ?, ?, ?, 'antre', ?)`,
    [
      uuidv7(),
      rowKey,
      table,
      op,
      JSON.stringify({ table, rowId: rowKey, op, ...notes }),
      new Date().toISOString(),
    ],
  );
  await (tx ? queued : queued.catch(logAndReturn("queue a changed row")));
  await markDirty(table, rowKey, on);
  if (isMasterData(table)) recordRowChange(table, rowKey);
}

/**
 * SQL condition for unsent rows that are meant for the current server. Its parameter is the result
 * of `buildServersParam`.
 */
const IS_UNSENT = `status IN ('antre', 'gagal')
  AND IFNULL(CASE WHEN json_valid(payload) THEN json_extract(payload, '$._server') END, 0)
    IN (SELECT value FROM json_each(?))`;
/**
 * The SQL parameter of `IS_UNSENT`: the addresses of the current server, and 0 for rows that were
 * queued without an address.
 */
const buildServersParam = () => JSON.stringify([0, ...listAddressesOfCurrentServer()]);

/**
 * Tables whose new rows report money to the backend. The backend books cash into the drawer that is
 * open when the row arrives.
 */
export type MoneyTable = "tr_branchexpense" | "tr_memberdeposit";
const REPORTS_MONEY = "tableName IN ('tr_branchexpense', 'tr_memberdeposit') AND op = 'insert'";

/**
 * Returns the rows that the next push sends, in the order in which they were queued: all rows that
 * report money, and up to 200 others. Rows that were never tried are chosen first, then those whose
 * last try is longest ago. Otherwise 200 refused rows would block all others.
 */
export async function fetchPhysicalRows(): Promise<OutboxRow[]> {
  return query<OutboxRow>(
    `SELECT * FROM (SELECT *, rowid AS line, ROW_NUMBER() OVER (
         PARTITION BY ${REPORTS_MONEY}
         ORDER BY CASE status WHEN 'antre' THEN 0 ELSE 1 END, triedAt, createdAt) AS place
       FROM tr_kvoprocessqueue WHERE ${IS_UNSENT})
     WHERE place <= 200 OR ${REPORTS_MONEY} ORDER BY line`,
    [buildServersParam()],
  ).catch(logAndReturn("read the changed rows", []));
}

export function countPhysicalQueue(): Promise<number> {
  return countRows(`SELECT COUNT(*) AS n FROM tr_kvoprocessqueue WHERE ${IS_UNSENT}`, [
    buildServersParam(),
  ]);
}

/**
 * Counts the changed rows that no push has tried to send. Returns 1 if they can't be counted, so
 * that a push tries to send them.
 */
export function countUntriedRows(): Promise<number> {
  return countRows("SELECT COUNT(*) AS n FROM tr_kvoprocessqueue WHERE status = 'antre'", [], 1);
}

/**
 * Whether a change of this row still has to be sent to the backend. Also false if the queue can't
 * be read.
 */
export async function isRowQueued(table: string, rowKey: string): Promise<boolean> {
  return queryFirst(
    `SELECT 1 FROM tr_kvoprocessqueue
     WHERE tableName = ? AND orderID = ? AND status IN ('antre', 'gagal')`,
    [table, rowKey],
  ).then(Boolean, () => false);
}

/** Whether the queue still has the entry with this id. True if the queue can't be read. */
export async function isEntryQueued(id: string): Promise<boolean> {
  const find = queryFirst("SELECT 1 FROM tr_kvoprocessqueue WHERE id = ?", [id]);
  return find.then(Boolean, () => true);
}

/**
 * Removes the queued changes of a row that have this `op`, because the backend has got them in
 * another way.
 */
export async function removeQueuedChanges(
  table: string,
  rowKey: string,
  op: RowOperation,
  on: Statements = getDb(),
): Promise<void> {
  await on.run("DELETE FROM tr_kvoprocessqueue WHERE tableName = ? AND orderID = ? AND op = ?", [
    table,
    rowKey,
    op,
  ]);
}

/**
 * Removes a new row from the queue and marks it as synced, because the backend has already booked
 * its money.
 */
export function markMoneyRowBooked(table: MoneyTable, rowKey: string): Promise<void> {
  return withTransaction(async (tx) => {
    await removeQueuedChanges(table, rowKey, "insert", tx);
    await markClean(table, rowKey, undefined, tx);
  });
}

/** SQL condition for unsent rows that the backend hasn't refused. */
const IS_SENDABLE = `${IS_UNSENT}
  AND payload NOT LIKE '%"_refused"%' AND payload NOT LIKE '%"_conflict409"%'`;

/** Returns the keys of a table's unsent rows, without those that the backend has refused. */
export async function listSendableRows(table: string, on: Statements): Promise<string[]> {
  const rows = await on.query<{ orderID: string }>(
    `SELECT orderID FROM tr_kvoprocessqueue WHERE tableName = ? AND ${IS_SENDABLE}`,
    [table, buildServersParam()],
  );
  return rows.map(({ orderID }) => orderID);
}

/**
 * Returns the unsent rows that report money and meet the SQL condition, without those that the
 * backend has refused.
 */
export async function listSendableMoneyRows(
  condition: string,
  params: readonly SqlValue[],
): Promise<Pick<OutboxRow, "id" | "tableName">[]> {
  return query<Pick<OutboxRow, "id" | "tableName">>(
    `SELECT id, tableName FROM tr_kvoprocessqueue
     WHERE ${REPORTS_MONEY} AND ${condition} AND ${IS_SENDABLE}`,
    [...params, buildServersParam()],
  ).catch(logAndReturn("find the unsent cash movements", []));
}

async function countRows(
  sql: SqlFor<{ n: number }>,
  params: readonly SqlValue[] = [],
  onFailure = 0,
): Promise<number> {
  try {
    return (await queryFirst<{ n: number }>(sql, params))?.n ?? 0;
  } catch {
    return onFailure;
  }
}

/**
 * Counts the database rows that are marked as changed (`syncDate` is null). Returns 0 if they can't
 * be counted. `isCounted`: whether a table is counted; by default all are.
 */
export async function countDirtyRows(isCounted = (_table: string) => true): Promise<number> {
  const tables = await query<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND sql LIKE '%syncDate%'",
  ).catch(() => []);
  let total = 0;
  for (const { name } of tables) {
    if (!/^[A-Za-z_]\w*$/.test(name) || !isCounted(name)) continue;
    total += await countRows(`SELECT COUNT(*) AS n FROM "${name}" WHERE syncDate IS NULL`);
  }
  return total;
}

/**
 * Marks all unsent rows with their terminal, branch and server. A row that is already marked stays
 * as it is.
 */
export async function markUnsentRows({
  terminalCode,
  branchId,
  server = "",
}: EntryOrigin): Promise<void> {
  await logIfItFails("mark changed rows with their terminal", () =>
    run(
      `UPDATE tr_kvoprocessqueue
       SET payload = json_set(CASE WHEN json_valid(payload) THEN payload ELSE '{}' END,
         '$._terminalCode', ?, '$._branchId', ?, '$._server', ?)
       WHERE status IN ('antre', 'gagal')
         AND CASE WHEN json_valid(payload)
           THEN json_extract(payload, '$._terminalCode') IS NULL ELSE 1 END`,
      [terminalCode, branchId, server],
    ),
  );
}
