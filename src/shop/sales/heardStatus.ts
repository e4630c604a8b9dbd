import { initDb, run } from "../../base/db/database";

/**
 * Keeps what the backend says of an order's progress. Its words must not take a sale out of the takings, which
 * count what is paid.
 */
export async function keepHeardStatus(salesNum: string, status: string): Promise<void> {
  await initDb();
  await run(
    `UPDATE tr_saleshead SET status = ?1 WHERE salesNum = ?2
     AND (?1 IN ('paid', 'void') OR status IS NULL OR status NOT IN ('paid', 'void'))`,
    [status, salesNum],
  );
}
