import { type Statements, takeIn } from "../../base/db/database";

/** Few enough for a sale that waits for its turn, and many enough to be fast. */
const ROWS_AT_ONCE = 1000;

/**
 * Writes some hundred rows at a time. When the database refuses one, those before it stay, and none
 * follows unless `leaveOut` takes the failure.
 */
export async function writeRows<T>(
  rows: readonly T[],
  write: (some: readonly T[], tx: Statements) => Promise<void>,
  leaveOut?: (error: unknown) => void,
): Promise<void> {
  for (let begin = 0; begin < rows.length; begin += ROWS_AT_ONCE) {
    // Whatever else the app has to do comes in between.
    if (begin > 0) await new Promise((resolve) => setTimeout(resolve));
    const some = rows.slice(begin, begin + ROWS_AT_ONCE);
    try {
      await takeIn((tx) => write(some, tx));
    } catch {
      for (const row of some) await takeIn((tx) => write([row], tx)).catch(leaveOut);
    }
  }
}
