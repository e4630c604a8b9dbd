import { getBranchId, getTerminal } from "../../session/binding";
import { getBaseUrl, getServerAddresses } from "../../session/server";

/**
 * Where a drawer stands: at which terminal of which branch, by whose server's count. Elsewhere the same
 * number is another drawer.
 */
export function placeOf(branchId: string, terminalCode: string, server = getBaseUrl()): string {
  return [server, branchId, terminalCode].join(" ");
}

export const placeHere = () => placeOf(getBranchId(), getTerminal().terminalCode);

/** Also under an address that the server had before. */
export function isHere(place: string): boolean {
  const branchId = getBranchId();
  const { terminalCode } = getTerminal();
  return getServerAddresses().some((server) => place === placeOf(branchId, terminalCode, server));
}
