import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { IS_OPEN_SALE } from "../../base/db/openSales";

/**
 * Keeps what the backend says of an order's progress. Its words must not take a sale out of the takings, which
 * count what is paid. `writeAlso` writes what goes with it, in the same transaction.
 */
export async function keepHeardStatus(
  salesNum: string,
  status: string,
  writeAlso?: (tx: Statements) => Promise<unknown>,
): Promise<void> {
  await initDb();
  await withTransaction(async (tx) => {
    await tx.run(
      `UPDATE tr_saleshead SET status = ?1 WHERE salesNum = ?2
       AND (?1 IN ('paid', 'void') OR ${IS_OPEN_SALE})`,
      [status, salesNum],
    );
    await writeAlso?.(tx);
  });
}
