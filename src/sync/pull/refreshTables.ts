import { pullMaster } from "./pullMaster";

/**
 * Fetches the states of the tables from the backend, and then reports those states of this device
 * that the backend doesn't have yet. Never rejects: without a network, the tables stay as they are.
 */
export async function refreshTables(): Promise<void> {
  await pullMaster(["table"]).catch(() => null);
}
