import { initDb, queryFirst, type SqlValue } from "../../base/db/database";

/**
 * When the backend last knew this member's row as it stands. null while something of it waits for the backend,
 * and for a member who isn't stored.
 */
export async function readMark(memberId: string): Promise<SqlValue> {
  try {
    await initDb();
    const sql = "SELECT syncDate FROM ms_member WHERE id = ?";
    return (await queryFirst<{ syncDate: SqlValue }>(sql, [memberId]))?.syncDate ?? null;
  } catch {
    return null;
  }
}
