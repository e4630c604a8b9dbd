/**
 * Stores which vouchers were used up for a bill before it is paid. The backend may have counted
 * them already, so the next pull may say that they can't be used any more. Their own bill can use
 * them all the same. Each use is a row without a sale.
 */

import { getDb, initDb, query, type Statements } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { OPEN_SALE_CONDITION } from "../../base/db/openSales";
import { logIfItFails } from "../../base/failures";
import { uuidv7 } from "../../base/ids";

/**
 * The ids of the uses that were stored since the app started. `listVouchersOfLostOrders` leaves
 * them out, because their orders may not be saved yet.
 */
const idsOfThisRun: string[] = [];

/** Stores that a voucher was used up for a bill that isn't paid yet. Never rejects. */
export async function storeEarlyBurn(code: string): Promise<void> {
  // If this isn't stored, the sale checks how often the voucher can still be used, and may refuse
  // it.
  await logIfItFails("store a voucher's early use", async () => {
    await initDb();
    const use = { id: uuidv7(), voucherCode: code, status: "early" };
    idsOfThisRun.push(use.id);
    await insertRecords(getDb(), "tr_salesvoucherusage", [use]);
  });
}

/**
 * Deletes one use of a voucher that `storeEarlyBurn` has stored, because it now belongs to a sale
 * or was released. Returns whether there was one.
 */
export async function deleteEarlyBurn(code: string, on: Statements = getDb()): Promise<boolean> {
  const { changes } = await on.run(
    `DELETE FROM tr_salesvoucherusage WHERE id =
       (SELECT id FROM tr_salesvoucherusage
        WHERE salesNum IS NULL AND status = 'early' AND voucherCode = ? COLLATE NOCASE LIMIT 1)`,
    [code.trim()],
  );
  return changes > 0;
}

/**
 * The codes that an earlier run of the app used up for orders that are lost: no saved order or open
 * sale has them. Leaves out codes that a sale has used since, because that may have been the same
 * guest's sale.
 */
export async function listVouchersOfLostOrders(): Promise<string[]> {
  await initDb();
  const lost = await query<{ code: string }>(
    `WITH onOrders AS (
       SELECT CASE WHEN json_valid(payload) THEN json_extract(payload, '$.voucher.code') END AS code
       FROM tr_draftorder
       UNION ALL SELECT voucherCode FROM tr_saleshead WHERE ${OPEN_SALE_CONDITION})
     SELECT voucherCode AS code FROM tr_salesvoucherusage AS held
     WHERE salesNum IS NULL AND status = 'early' AND id NOT IN (SELECT value FROM json_each(?))
       AND NOT EXISTS (SELECT 1 FROM onOrders
         WHERE TRIM(onOrders.code) = held.voucherCode COLLATE NOCASE)
       AND NOT EXISTS (SELECT 1 FROM tr_salesvoucherusage AS later
         WHERE later.rowid > held.rowid AND later.status = 'burn'
           AND TRIM(later.voucherCode) = held.voucherCode COLLATE NOCASE)`,
    [JSON.stringify(idsOfThisRun)],
  );
  return lost.map(({ code }) => code);
}
