import { hasOrdersAtFreeTables } from "../../shop/orders/tableUse";
import { pullMaster } from "./pullMaster";

/**
 * After a pull of the sales, `refreshTables` doesn't pull them again for this many times as long as
 * the pull took. Some backends call a table free although its order is unpaid. Each refresh would
 * then pull the sales, and a slow pull holds up the states of the tables.
 */
const PAUSE_FACTOR = 5;

/** The end of that pause, as `performance.now()` gives it. */
let pauseEnd = 0;

/**
 * Fetches the states of the tables from the backend, and then reports those states of this device
 * that the backend doesn't have yet. If guests of another till have left a table, also fetches the
 * latest sales: without their payment, the table would stay occupied here. Never rejects: without a
 * network, the tables stay as they are.
 */
export async function refreshTables(): Promise<void> {
  try {
    await pullMaster(["table"]);
    const begin = performance.now();
    if (begin < pauseEnd || !(await hasOrdersAtFreeTables())) return;
    await pullMaster(["sales"]).finally(() => {
      const end = performance.now();
      pauseEnd = end + PAUSE_FACTOR * (end - begin);
    });
  } catch {
    // `pullMaster` has logged the failure.
  }
}
