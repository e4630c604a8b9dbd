import { getDb, initDb, type Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { ignoreFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";

/**
 * Vouchers that were used up for a bill before it is paid. The backend has counted them, so the next pull may
 * say that nothing is left of them: for that bill they count all the same. Each is a use without a sale yet.
 */

/** Never fails. */
export async function keepEarlyBurn(code: string): Promise<void> {
  // Without it, the sale judges the code by what is left of it.
  await ignoreFailure("keep a voucher's early use", async () => {
    await initDb();
    const use = { id: uuidv7(), voucherCode: code, status: "early" };
    await insertRecords(getDb(), "tr_salesvoucherusage", [use]);
  });
}

/** Takes one away, for its sale or because it was given back; tells whether there was one. */
export async function takeEarlyBurn(code: string, on: Statements = getDb()): Promise<boolean> {
  const { changes } = await on.run(
    `DELETE FROM tr_salesvoucherusage WHERE id =
       (SELECT id FROM tr_salesvoucherusage
        WHERE salesNum IS NULL AND status = 'early' AND voucherCode = ? COLLATE NOCASE LIMIT 1)`,
    [code.trim()],
  );
  return changes > 0;
}
