import { pullMaster } from "./pullMaster";

/**
 * Sends the table states that the backend doesn't have yet, and fetches those of other devices.
 * Never rejects: without a network, the tables stay as they are.
 */
export async function refreshTables(): Promise<void> {
  await pullMaster(["table"]).catch(() => null);
}
