/*
 * Adds one negative expense, dated yesterday morning, to an empty expense table.
 */
import { run } from "../../base/db/database";
import { DEMO_BRANCH_ID, DEMO_CASHIER_ID } from "../../base/seedIds";
import { yesterdayAt } from "./seedTimes";

/**
 * `removeDemoData` finds the row by this id, and after a pull by the note too, so changing either
 * would leave already written rows behind.
 */
export const DEMO_EXPENSE = { id: "EX-SEED-001", note: "Belanja bahan baku harian" };

/** Writes one demo expense, unless there are expenses already. */
export async function seedDemoExpense(now: string): Promise<void> {
  const at = yesterdayAt("08:30:00");
  await run(
    `INSERT OR IGNORE INTO tr_branchexpense
       (id, note, branchId, coaId, coaName, amount, userId, expenseDate, createdAt, syncDate)
     SELECT ?, ?, ?, 'coa-bahan-baku', 'Bahan Baku', -150000, ?, ?, ?, ?
     WHERE NOT EXISTS (SELECT 1 FROM tr_branchexpense)`,
    [DEMO_EXPENSE.id, DEMO_EXPENSE.note, DEMO_BRANCH_ID, DEMO_CASHIER_ID, at, at, now],
  );
}
