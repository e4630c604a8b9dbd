/**
 * Vouchers that were used up for a bill before it is paid. The backend has counted them, so the next pull may
 * say that nothing is left of them: for that bill they count all the same. Each is a use without a sale yet.
 */

import { getDb, initDb, query, type Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { IS_OPEN_SALE } from "../../base/db/openSales";
import { ignoreFailure } from "../../base/failures";
import { uuidv7 } from "../../base/ids";

/** Their orders may not be stored yet. */
const ofThisRun: string[] = [];

/** Never fails. */
export async function keepEarlyBurn(code: string): Promise<void> {
  // Without it, the sale judges the code by what is left of it.
  await ignoreFailure("keep a voucher's early use", async () => {
    await initDb();
    const use = { id: uuidv7(), voucherCode: code, status: "early" };
    ofThisRun.push(use.id);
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

/**
 * The codes that an earlier run has used up for an order which was lost with it: they stand on none. Where a sale has
 * used the code since, nobody can tell whether that was the guest's.
 */
export async function listLostBurns(): Promise<string[]> {
  await initDb();
  const lost = await query<{ code: string }>(
    `WITH onOrders AS (
       SELECT CASE WHEN json_valid(payload) THEN json_extract(payload, '$.voucher.code') END AS code
       FROM tr_draftorder
       UNION ALL SELECT voucherCode FROM tr_saleshead WHERE ${IS_OPEN_SALE})
     SELECT voucherCode AS code FROM tr_salesvoucherusage AS held
     WHERE salesNum IS NULL AND status = 'early' AND id NOT IN (SELECT value FROM json_each(?))
       AND NOT EXISTS (SELECT 1 FROM onOrders
         WHERE TRIM(onOrders.code) = held.voucherCode COLLATE NOCASE)
       AND NOT EXISTS (SELECT 1 FROM tr_salesvoucherusage AS later
         WHERE later.rowid > held.rowid AND later.status = 'burn'
           AND TRIM(later.voucherCode) = held.voucherCode COLLATE NOCASE)`,
    [JSON.stringify(ofThisRun)],
  );
  return lost.map(({ code }) => code);
}
