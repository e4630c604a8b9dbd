import { readText } from "../reading";

/** Which rows are a branch's: its own, and those that name none. A condition with one value, the branch. */
export const OF_BRANCH = "COALESCE(branchId, '') IN ('', ?)";

/** The same for what has been read already. */
export function isOfBranch(row: { branchId?: unknown }, branch: string): boolean {
  return ["", branch].includes(readText(row.branchId));
}

/** What counts for a drawer: the branch's own rows alone, and all of them on a device without a branch. */
export const IN_DRAWER_OF_BRANCH = "? IN ('', branchId)";
