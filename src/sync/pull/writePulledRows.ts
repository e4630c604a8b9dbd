import { type Transaction, withPullTransaction } from "../../base/db/database";

/**
 * How many rows are written in one transaction. A sale that is stored meanwhile has to wait until
 * the transaction ends, so it must be short.
 */
const ROWS_AT_ONCE = 1000;

/**
 * Writes pulled rows in groups. If the database refuses a row, the rows before it stay written, and
 * this rejects. With `onRowFailure`, that function gets the error instead, and the rows after it
 * are written too.
 */
export async function writePulledRows<T>(
  rows: readonly T[],
  write: (chunk: readonly T[], tx: Transaction) => Promise<void>,
  onRowFailure?: (error: unknown) => void,
): Promise<void> {
  for (let begin = 0; begin < rows.length; begin += ROWS_AT_ONCE) {
    // Gives the app time for other work, such as storing a sale.
    if (begin > 0) await new Promise((resolve) => setTimeout(resolve));
    const chunk = rows.slice(begin, begin + ROWS_AT_ONCE);
    try {
      await withPullTransaction((tx) => write(chunk, tx));
    } catch {
      for (const row of chunk)
        await withPullTransaction((tx) => write([row], tx)).catch(onRowFailure);
    }
  }
}
