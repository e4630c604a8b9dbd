import type { BranchInfo } from "../../backend/api/terminalApi";

/** What the screen lists where the backend names no branch. */
export const BUILT_IN_BRANCHES: readonly BranchInfo[] = [
  { id: "B001", name: "Kopi Tamboru Menteng" },
  { id: "B002", name: "Kopi Tamboru Dago" },
  { id: "B003", name: "Kopi Tamboru Sanur" },
];

/** The branches whose name or id holds the text. */
export function findBranches(branches: readonly BranchInfo[], text: string): BranchInfo[] {
  const wanted = text.trim().toLowerCase();
  return branches.filter(({ id, name }) => `${name} ${id}`.toLowerCase().includes(wanted));
}
