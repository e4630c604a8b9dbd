/**
 * The queue of changed database rows. A row leaves it when the backend has taken it; rows that
 * concern this device alone stay for a while, for people to look at.
 */

import {
  getDb,
  query,
  queryFirst,
  run,
  type SqlValue,
  type Statements,
  withTransaction,
} from "../../base/db/database";
import { markClean, markDirty } from "../../base/db/syncMarks";
import { ignoreFailure, noteFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";
import type { JsonRecord } from "../../base/reading";
import { getServerAddresses } from "../../session/server";
import { noteChange } from "./changesHere";
import type { TerminalMark } from "./outboxItem";

export type RowChange = "insert" | "update" | "delete";

export type OutboxRow = {
  id: string;
  /** The key of the changed row, the parts of a composite one joined by ":". */
  orderID: string;
  serverID: string;
  tableName: string;
  op: string;
  /** JSON. Names that begin with "_" are notes of the device and never leave it. */
  payload: string;
  /** Waiting, failed, or kept on the device. */
  status: "antre" | "gagal" | "lokal";
  createdAt: string;
  /** When it last failed; null when it never did. */
  triedAt: string | null;
};

/**
 * Inside a transaction, pass its handle: it rejects then, since a change of which nobody would ever hear must not
 * last. Without one it never fails. The notes' names begin with "_".
 */
export async function enqueueOutboxPhysical(
  table: string,
  rowKey: string,
  op: RowChange,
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
  await (tx ? queued : queued.catch(noteFailure("queue a changed row")));
  await markDirty(table, rowKey, on);
  if (isMasterData(table)) noteChange(table, rowKey);
}

/** What waits for the server that the device uses. Its parameter comes from `here`. */
const WAITS = `status IN ('antre', 'gagal')
  AND IFNULL(CASE WHEN json_valid(payload) THEN json_extract(payload, '$._server') END, 0)
    IN (SELECT value FROM json_each(?))`;
/** 0 stands for rows without a mark. */
const here = () => JSON.stringify([0, ...getServerAddresses()]);

/** Their new rows bring the backend money, and move cash in the drawer that is open there when they arrive. */
export type MoneyTable = "tr_branchexpense" | "tr_memberdeposit";
const BRINGS_MONEY = "tableName IN ('tr_branchexpense', 'tr_memberdeposit') AND op = 'insert'";

/**
 * The rows that a push sends next: all that bring money, and two hundred others, those never tried before those
 * tried longest ago, in the order in which they were queued. So none waits for good behind two hundred that the backend
 * always refuses.
 */
export async function fetchPhysicalRows(): Promise<OutboxRow[]> {
  return query<OutboxRow>(
    `SELECT * FROM (SELECT *, rowid AS line, ROW_NUMBER() OVER (
         PARTITION BY ${BRINGS_MONEY}
         ORDER BY CASE status WHEN 'antre' THEN 0 ELSE 1 END, triedAt, createdAt) AS place
       FROM tr_kvoprocessqueue WHERE ${WAITS})
     WHERE place <= 200 OR ${BRINGS_MONEY} ORDER BY line`,
    [here()],
  ).catch(noteFailure("read the changed rows", []));
}

export function countPhysicalQueue(): Promise<number> {
  return count(`SELECT COUNT(*) AS n FROM tr_kvoprocessqueue WHERE ${WAITS}`, [here()]);
}

export function countLocalOnly(): Promise<number> {
  return count("SELECT COUNT(*) AS n FROM tr_kvoprocessqueue WHERE status = 'lokal'");
}

/** Whether a changed row still has to go to the backend. */
export async function isRowQueued(table: string, rowKey: string): Promise<boolean> {
  const waiting = await count(
    `SELECT COUNT(*) AS n FROM tr_kvoprocessqueue
     WHERE tableName = ? AND orderID = ? AND status IN ('antre', 'gagal')`,
    [table, rowKey],
  );
  return waiting > 0;
}

/** Whether the queue still has it; what can't be read now counts as waiting. */
export async function isRowWaiting(id: string): Promise<boolean> {
  const find = queryFirst("SELECT 1 FROM tr_kvoprocessqueue WHERE id = ?", [id]);
  return find.then(Boolean, () => true);
}

/** The backend has been told of them by another way. */
export async function dropQueuedRows(
  table: string,
  rowKey: string,
  op: RowChange,
  on: Statements = getDb(),
): Promise<void> {
  await on.run("DELETE FROM tr_kvoprocessqueue WHERE tableName = ? AND orderID = ? AND op = ?", [
    table,
    rowKey,
    op,
  ]);
}

/** The backend has booked its money already: the push has nothing more to say of it. */
export function noteMoneyBooked(table: MoneyTable, rowKey: string): Promise<void> {
  return withTransaction(async (tx) => {
    await dropQueuedRows(table, rowKey, "insert", tx);
    await markClean(table, rowKey, undefined, tx);
  });
}

/** What the backend may still take. What it has refused, it may not. */
const IS_ON_ITS_WAY = `${WAITS}
  AND payload NOT LIKE '%"_refused"%' AND payload NOT LIKE '%"_conflict409"%'`;

/** The keys of the rows of which it may still hear. */
export async function listRowsOnTheirWay(table: string, on: Statements): Promise<string[]> {
  const rows = await on.query<{ orderID: string }>(
    `SELECT orderID FROM tr_kvoprocessqueue WHERE tableName = ? AND ${IS_ON_ITS_WAY}`,
    [table, here()],
  );
  return rows.map(({ orderID }) => orderID);
}

/** The rows that bring money and may still be taken, of those that meet the condition. */
export async function listMoneyOnItsWay(
  condition: string,
  params: readonly SqlValue[],
): Promise<Pick<OutboxRow, "id" | "tableName">[]> {
  return query<Pick<OutboxRow, "id" | "tableName">>(
    `SELECT id, tableName FROM tr_kvoprocessqueue
     WHERE ${BRINGS_MONEY} AND ${condition} AND ${IS_ON_ITS_WAY}`,
    [...params, here()],
  ).catch(noteFailure("find the money that is to be told", []));
}

async function count(sql: string, params: readonly SqlValue[] = []): Promise<number> {
  try {
    return (await queryFirst<{ n: number }>(sql, params))?.n ?? 0;
  } catch {
    return 0;
  }
}

export type LocalOnlyRow = Record<"id" | "tableName" | "op" | "rowId" | "createdAt", string>;

/** The newest rows that stay on the device. */
export async function listLocalOnly(limit = 50): Promise<LocalOnlyRow[]> {
  try {
    const rows = await query<Record<keyof LocalOnlyRow, SqlValue>>(
      `SELECT id, tableName, op, orderID AS rowId, createdAt FROM tr_kvoprocessqueue
       WHERE status = 'lokal' ORDER BY createdAt DESC LIMIT ?`,
      [within(limit, 50, 1, 200)],
    );
    return rows.map((row) => ({
      id: String(row.id ?? ""),
      tableName: String(row.tableName ?? ""),
      op: String(row.op ?? ""),
      rowId: String(row.rowId ?? ""),
      createdAt: String(row.createdAt ?? ""),
    }));
  } catch {
    return [];
  }
}

/** Deletes all but the newest rows that stay on the device; gives how many are left, -1 on a failure. */
export async function pruneLocalOnly(keep = 200): Promise<number> {
  try {
    await run(
      `DELETE FROM tr_kvoprocessqueue WHERE status = 'lokal' AND id NOT IN (
         SELECT id FROM tr_kvoprocessqueue WHERE status = 'lokal'
         ORDER BY createdAt DESC, id DESC LIMIT ?)`,
      [within(keep, 200, 50, 1000)],
    );
    const left = await queryFirst<{ n: number }>(
      "SELECT COUNT(*) AS n FROM tr_kvoprocessqueue WHERE status = 'lokal'",
    );
    return left?.n ?? 0;
  } catch {
    return -1;
  }
}

function within(value: number, usual: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, Math.trunc(value) || usual));
}

export function isMasterData(table: string): boolean {
  return table.startsWith("ms_");
}

const ON_DEVICE = ["tr_shiftlog", "tr_draftorder"];

/** Tables of which the backend is never told: what changes in them stays on the device. */
export function staysOnDevice(table: string): boolean {
  return isMasterData(table) || ON_DEVICE.includes(table);
}

/**
 * Takes all rows of such tables out of the queue. Every line that is sold adds one for its stock, so
 * after some days without the backend they would hold up the rows that bring it money for hours.
 */
export async function releaseLocalRows(): Promise<void> {
  await ignoreFailure("keep changed rows on the device", async () => {
    const tables = await query<{ tableName: string | null }>(
      "SELECT DISTINCT tableName FROM tr_kvoprocessqueue WHERE status IN ('antre', 'gagal')",
    );
    for (const { tableName } of tables) {
      if (!staysOnDevice(tableName ?? "")) continue;
      await run(
        `UPDATE tr_kvoprocessqueue SET status = 'lokal'
         WHERE tableName = ? AND status IN ('antre', 'gagal')`,
        [tableName],
      );
    }
  });
}

/**
 * All rows of the database that the backend doesn't know in their present form, of every table or of
 * those that are asked for.
 */
export async function countDirtyRows(isAskedFor = (_table: string) => true): Promise<number> {
  let total = 0;
  try {
    const tables = await query<{ name: string }>(
      "SELECT name FROM sqlite_master WHERE type = 'table' AND sql LIKE '%syncDate%'",
    );
    for (const { name } of tables) {
      if (!/^[A-Za-z_]\w*$/.test(name) || !isAskedFor(name)) continue;
      total += await count(`SELECT COUNT(*) AS n FROM "${name}" WHERE syncDate IS NULL`);
    }
    return total;
  } catch {
    return 0;
  }
}

/** Notes on every waiting row, where it has no such note yet, at which terminal it was made, and for whom. */
export async function markRowsOf({
  terminalCode,
  branchId,
  server = "",
}: TerminalMark): Promise<void> {
  await ignoreFailure("mark changed rows with their terminal", () =>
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
