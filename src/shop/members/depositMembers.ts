import { initDb, query } from "../../base/db/database";
import { readCount } from "../../base/reading";

/** Somebody who may pay from what they have paid in. */
export type DepositMember = { id: string; name: string; balance: number };

/** By name. Empty when the device can't read them. */
export async function loadDepositMembers(): Promise<DepositMember[]> {
  try {
    await initDb();
    const rows = await query<{
      id: string | null;
      memberName: string | null;
      depositBalance: unknown;
    }>("SELECT id, memberName, depositBalance FROM ms_member ORDER BY memberName");
    return rows.flatMap(({ id, memberName, depositBalance }) =>
      id ? [{ id, name: memberName || id, balance: readCount(depositBalance) }] : [],
    );
  } catch {
    return [];
  }
}
