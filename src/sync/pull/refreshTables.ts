import { hasOrdersAtFreeTables } from "../../shop/orders/tableUse";
import { pullMaster } from "./pullMaster";

/**
 * Fetches the states of the tables from the backend, and then reports those states of this device
 * that the backend doesn't have yet. If guests of another till have left a table, also fetches the
 * latest sales: without their payment, the table would stay occupied here. Never rejects: without a
 * network, the tables stay as they are.
 */
export async function refreshTables(): Promise<void> {
  try {
    await pullMaster(["table"]);
    if (await hasOrdersAtFreeTables()) await pullMaster(["sales"]);
  } catch {
    // `pullMaster` has logged the failure.
  }
}
