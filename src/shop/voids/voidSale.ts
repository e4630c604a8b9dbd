import { initDb, run } from "../../base/db/database";

/** A stand-in: marks the sale, and no more. */
export async function persistVoidDb(
  salesNum: string,
  _reason: string,
  _approver?: string,
  _promptPin?: () => Promise<string | null>,
): Promise<{ ok: boolean }> {
  try {
    await initDb();
    await run(
      "UPDATE tr_saleshead SET status = 'void', grandTotal = 0, paidAmount = 0 WHERE salesNum = ?",
      [salesNum],
    );
    return { ok: true };
  } catch {
    return { ok: false };
  }
}
