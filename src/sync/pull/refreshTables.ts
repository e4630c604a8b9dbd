import { pullMaster } from "./pullMaster";

/**
 * Tells the backend of the tables that it hasn't heard of, and brings what other devices have done. Never
 * fails: without a network the floor stays as this device knows it.
 */
export async function refreshTables(): Promise<void> {
  await pullMaster(["table"]).catch(() => null);
}
