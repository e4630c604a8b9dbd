import { initDb, run } from "../../base/db/database";

/** A stand-in: changes the rows, and no more. */
export async function persistPayChangeDb(
  salesNum: string,
  method: string,
): Promise<{ ok: boolean }> {
  try {
    await initDb();
    await run("UPDATE tr_salespayment SET paymentMethod = ? WHERE salesNum = ?", [
      method,
      salesNum,
    ]);
    return { ok: true };
  } catch {
    return { ok: false };
  }
}
