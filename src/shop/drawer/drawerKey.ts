import { getBranchId, getTerminal } from "../../session/binding";
import { getBaseUrl, listAddressesOfCurrentServer } from "../../session/server";

/**
 * Identifies a drawer by its server, branch and terminal. On another server, the same branch and
 * terminal are another drawer.
 */
export function drawerKeyOf(branchId: string, terminalCode: string, server = getBaseUrl()): string {
  return [server, branchId, terminalCode].join(" ");
}

export const currentDrawerKey = () => drawerKeyOf(getBranchId(), getTerminal().terminalCode);

/**
 * Whether a stored key (`place`) is that of this till's present drawer. A key with a former address
 * of the server counts too.
 */
export function isCurrentDrawer(place: string): boolean {
  const branchId = getBranchId();
  const { terminalCode } = getTerminal();
  return listAddressesOfCurrentServer().some(
    (server) => place === drawerKeyOf(branchId, terminalCode, server),
  );
}
