import type { BranchInfo } from "../../backend/api/terminalApi";

/** Example branches, listed if the device gets none from the backend. */
export const BUILT_IN_BRANCHES: readonly BranchInfo[] = [
  { id: "B001", name: "Kopi Tamboru Menteng" },
  { id: "B002", name: "Kopi Tamboru Dago" },
  { id: "B003", name: "Kopi Tamboru Sanur" },
];

/** Finds the branches whose name or id contains the text. */
export function findBranches(branches: readonly BranchInfo[], text: string): BranchInfo[] {
  const wanted = text.trim().toLowerCase();
  return branches.filter(({ id, name }) => `${name} ${id}`.toLowerCase().includes(wanted));
}
