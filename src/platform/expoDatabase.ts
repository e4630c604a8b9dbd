import { openDatabaseAsync } from "expo-sqlite";
import type { Database } from "./database.types";

// Uses asynchronous calls only: in the browser, the synchronous ones fail for results above 255
// bytes.
export async function openExpoDatabase(name: string, pragmas: string): Promise<Database> {
  const database = await openDatabaseAsync(name);
  try {
    await database.execAsync(pragmas);
  } catch (error) {
    // Otherwise the package would give the next try this connection again, and close it as soon as
    // JavaScript no longer refers to `database`.
    await database.closeAsync().catch(() => null);
    throw error;
  }
  return {
    run: (sql, params) => database.runAsync(sql, [...params]),
    all: (sql, params) => database.getAllAsync(sql, [...params]),
    first: (sql, params) => database.getFirstAsync(sql, [...params]),
    exec: (sql) => database.execAsync(sql),
  };
}
