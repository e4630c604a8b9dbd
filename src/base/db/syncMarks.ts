/**
 * Marks rows as changed on this device or as known to the backend. The column `syncDate` is NULL
 * for a changed row. For any other row, it is usually the time at which it was last sent or pulled.
 */

import { logAndReturn } from "../failures";
import { getDb, type Statements } from "./database";

/**
 * The tables whose rows can be marked as changed or known, with the columns by which a row is
 * found. In the two tables of settings, one key marks several rows.
 */
const KEY_COLUMNS: Readonly<Record<string, readonly string[]>> = {
  ms_setting: ["key1"],
  ms_posuser: ["id"],
  ms_terminalsetting: ["terminalId"],
  ms_station: ["id"],
  tr_saleshead: ["salesNum"],
  tr_salesmenu: ["id"],
  tr_salesmenuextra: ["id"],
  tr_salespayment: ["id"],
  tr_salesvoucherusage: ["id"],
  tr_salesinfo: ["id"],
  tr_platformfee: ["id"],
  tr_cancelmenu: ["id"],
  tr_shiftlog: ["id"],
  tr_shiftlogdetail: ["id"],
  tr_memberdeposit: ["id"],
  tr_branchexpense: ["id"],
  ms_menu: ["id"],
  ms_branchmenu: ["branchId", "menuId"],
  ms_category: ["id"],
  ms_table: ["id"],
  ms_paymentmethod: ["id"],
  ms_member: ["id"],
  ms_voucher: ["id"],
  ms_notes: ["id"],
  ms_notescategory: ["id"],
  ms_posuseraccess: ["userId", "accessKey"],
  ms_posuserrole: ["id"],
  ms_cashmethod: ["id"],
  tr_membertransactionlog: ["id"],
  tr_kitchenticket: ["id"],
  tr_draftorder: ["id"],
  tr_branchexpensedocument: ["id"],
};

/**
 * Marks a row as changed on this device, but doesn't queue it for the backend. Returns the number
 * of marked rows. Never rejects: after a failure it returns 0, even inside a transaction. `on`: the
 * transaction's handle, if called inside one.
 */
export function markDirty(table: string, key: string, on: Statements = getDb()): Promise<number> {
  return setSyncDate(table, key, null, on);
}

export const resetSyncDate = markDirty;

/**
 * Marks a row as known to the backend since `at`. Returns the number of marked rows; 0 after a
 * failure.
 */
export function markClean(
  table: string,
  key: string,
  at: string = new Date().toISOString(),
  on: Statements = getDb(),
): Promise<number> {
  return setSyncDate(table, key, at, on);
}

async function setSyncDate(
  table: string,
  key: string,
  syncDate: string | null,
  on: Statements,
): Promise<number> {
  const columns = keyColumnsOf(table);
  if (!columns) return 0;
  // The key of a single column isn't split, because ids may contain colons.
  const values = columns.length === 1 ? [key] : key.split(":");
  if (values.length !== columns.length) return 0;
  const where = columns.map((column) => `"${column}" = ?`).join(" AND ");
  const { changes } = await on
    .run(`UPDATE "${table}" SET syncDate = ? WHERE ${where}`, [syncDate, ...values])
    .catch(logAndReturn("mark a row as changed or synced", { changes: 0 }));
  return changes;
}

export async function countDirty(table: string): Promise<number> {
  if (!keyColumnsOf(table)) return 0;
  try {
    const row = await getDb().queryFirst<{ n: number }>(
      `SELECT COUNT(*) AS n FROM "${table}" WHERE syncDate IS NULL`,
    );
    return row?.n ?? 0;
  } catch {
    return 0;
  }
}

function keyColumnsOf(table: string): readonly string[] | undefined {
  return Object.hasOwn(KEY_COLUMNS, table) ? KEY_COLUMNS[table] : undefined;
}
