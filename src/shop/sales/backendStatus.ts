import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { OPEN_SALE_CONDITION } from "../../base/db/openSales";

/**
 * Stores an order status that the backend has sent. A paid or void sale only changes to "paid" or
 * "void": any other status would take it out of the takings, which count paid sales. `writeAlso`
 * runs in the same transaction.
 */
export async function storeBackendStatus(
  salesNum: string,
  status: string,
  writeAlso?: (tx: Statements) => Promise<unknown>,
): Promise<void> {
  await initDb();
  await withTransaction(async (tx) => {
    await tx.run(
      `UPDATE tr_saleshead SET status = ?1 WHERE salesNum = ?2
       AND (?1 IN ('paid', 'void') OR ${OPEN_SALE_CONDITION})`,
      [status, salesNum],
    );
    await writeAlso?.(tx);
  });
}
