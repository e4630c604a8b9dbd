import { initDb, run } from "../../base/db/database";
import { IS_OPEN_SALE } from "../../base/db/openSales";

/**
 * Keeps what the backend says of an order's progress. Its words must not take a sale out of the takings, which
 * count what is paid.
 */
export async function keepHeardStatus(salesNum: string, status: string): Promise<void> {
  await initDb();
  await run(
    `UPDATE tr_saleshead SET status = ?1 WHERE salesNum = ?2
     AND (?1 IN ('paid', 'void') OR ${IS_OPEN_SALE})`,
    [status, salesNum],
  );
}
