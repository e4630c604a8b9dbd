import { initDb } from "../db/database";
import { seedExpenseAccounts } from "./expenseAccounts";
import { markSeedDone } from "./seedReady";
import { seedAccessRules, seedStaffAccounts } from "./staff";

/**
 * Makes sure, at every start, of the rows without which a device that has never reached the backend
 * lets nobody in. Rejects when they can't be written; the sign-in then goes on with what is there.
 */
export async function seedIfEmpty(): Promise<void> {
  await initDb();
  try {
    await seedExpenseAccounts();
    await seedAccessRules();
    await seedStaffAccounts();
  } finally {
    markSeedDone();
  }
}
