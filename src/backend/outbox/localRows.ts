/**
 * Changed rows that are never sent to the backend. They stay in the queue's table for a while, so
 * that users can look at them.
 */

import { query, queryFirst, run } from "../../base/db/database";
import { logIfItFails } from "../../base/failures";

export function isMasterData(table: string): boolean {
  return table.startsWith("ms_");
}

const LOCAL_TABLES = ["tr_shiftlog", "tr_draftorder"];

/**
 * Whether the rows of a table are never sent. Some of their changes are reported in another way,
 * for example the opening of a shift.
 */
export function staysOnDevice(table: string): boolean {
  return isMasterData(table) || LOCAL_TABLES.includes(table);
}

/**
 * Takes changes that are never sent (`staysOnDevice`) out of the queue. Each sold dish adds such a
 * change for its stock. After some days offline, these changes would delay the rows that report
 * money by hours.
 */
export async function unqueueLocalRows(): Promise<void> {
  await logIfItFails("keep changed rows on the device", async () => {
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

export type LocalOnlyRow = Record<"id" | "tableName" | "op" | "rowId" | "createdAt", string>;

/** Returns the newest of the rows that are never sent. */
export async function listLocalOnly(limit = 50): Promise<LocalOnlyRow[]> {
  return query<LocalOnlyRow>(
    `SELECT id, IFNULL(tableName, '') AS tableName, IFNULL(op, '') AS op,
       IFNULL(orderID, '') AS rowId, IFNULL(createdAt, '') AS createdAt
     FROM tr_kvoprocessqueue WHERE status = 'lokal' ORDER BY createdAt DESC LIMIT ?`,
    [clamp(limit, 50, 1, 200)],
  ).catch(() => []);
}

async function countRows(): Promise<number> {
  const sql = "SELECT COUNT(*) AS n FROM tr_kvoprocessqueue WHERE status = 'lokal'";
  return (await queryFirst<{ n: number }>(sql))?.n ?? 0;
}

export function countLocalOnly(): Promise<number> {
  return countRows().catch(() => 0);
}

/**
 * Deletes all but the newest of the rows that are never sent. Returns how many are left, or -1 on
 * failure.
 */
export async function pruneLocalOnly(keep = 200): Promise<number> {
  try {
    await run(
      `DELETE FROM tr_kvoprocessqueue WHERE status = 'lokal' AND id NOT IN (
         SELECT id FROM tr_kvoprocessqueue WHERE status = 'lokal'
         ORDER BY createdAt DESC, id DESC LIMIT ?)`,
      [clamp(keep, 200, 50, 1000)],
    );
    return await countRows();
  } catch {
    return -1;
  }
}

function clamp(value: number, defaultValue: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, Math.trunc(value) || defaultValue));
}
