import { initDb, query, queryFirst } from "../../base/db/database";
import { readCount, readName } from "../../base/reading";

/** A member with the deposit from which they can pay. */
export type MemberBalance = { id: string; name: string; balance: number };

/**
 * Loads the members that are stored on this device, sorted by name. Returns an empty list if they
 * can't be read.
 */
export async function loadMemberBalances(): Promise<MemberBalance[]> {
  try {
    await initDb();
    const rows = await query<{
      id: string | null;
      memberName: string | null;
      depositBalance: unknown;
    }>("SELECT id, memberName, depositBalance FROM ms_member ORDER BY memberName");
    return rows.flatMap(({ id, memberName, depositBalance }) =>
      id ? [{ id, name: readName(memberName) || id, balance: readCount(depositBalance) }] : [],
    );
  } catch {
    return [];
  }
}

/**
 * Reads the balance that is stored on this device. Returns null if the device doesn't have the
 * member, or if the database can't be read.
 */
export async function readDepositBalance(memberId: string): Promise<number | null> {
  try {
    await initDb();
    const sql = "SELECT depositBalance FROM ms_member WHERE id = ? LIMIT 1";
    const row = await queryFirst<{ depositBalance: unknown }>(sql, [memberId]);
    return row && readCount(row.depositBalance);
  } catch {
    return null;
  }
}
