import { readText } from "../reading";

/**
 * SQL condition for the rows of a branch: its own, and those without a branch. It has one
 * parameter, the branch's id.
 */
export const BRANCH_CONDITION = "COALESCE(branchId, '') IN ('', ?)";

/** Whether a row that was already read belongs to the branch. Rows without a branch do. */
export function isOfBranch(row: { branchId?: unknown }, branch: string): boolean {
  return ["", branch].includes(readText(row.branchId));
}

/**
 * SQL condition for the rows that count for a branch's drawer: only the rows of that branch, not
 * those without a branch. On a device without a branch, all rows count. It has one parameter, the
 * branch's id.
 */
export const DRAWER_CONDITION = "? IN ('', branchId)";
