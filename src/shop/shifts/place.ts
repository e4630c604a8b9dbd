import { getBaseUrl, getBranchId, getTerminal } from "../../session/server";

/**
 * Where a drawer stands: at which terminal of which branch, by whose server's count. Elsewhere the same
 * number is another drawer.
 */
export function placeOf(branchId: string, terminalCode: string): string {
  return [getBaseUrl(), branchId, terminalCode].join(" ");
}

export const placeHere = () => placeOf(getBranchId(), getTerminal().terminalCode);
