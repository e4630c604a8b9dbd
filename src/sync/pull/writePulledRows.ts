import { type Statements, withPullTransaction } from "../../base/db/database";

/**
 * How many rows are written in one transaction. A sale that is stored meanwhile has to wait until
 * the transaction ends, so it must be short.
 */
const ROWS_AT_ONCE = 1000;

/**
 * Writes pulled rows in groups. If the database refuses a row, the rows before it stay written, and
 * this rejects. With `leaveOut`, that function gets the error instead, and the rows after it are
 * written too.
 */
export async function writePulledRows<T>(
  rows: readonly T[],
  write: (some: readonly T[], tx: Statements) => Promise<void>,
  leaveOut?: (error: unknown) => void,
): Promise<void> {
  for (let begin = 0; begin < rows.length; begin += ROWS_AT_ONCE) {
    // Gives the app time for other work, such as storing a sale.
    if (begin > 0) await new Promise((resolve) => setTimeout(resolve));
    const some = rows.slice(begin, begin + ROWS_AT_ONCE);
    try {
      await withPullTransaction((tx) => write(some, tx));
    } catch {
      for (const row of some) await withPullTransaction((tx) => write([row], tx)).catch(leaveOut);
    }
  }
}
