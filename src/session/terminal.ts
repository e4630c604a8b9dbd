/**
 * Stores that the device is bound to a terminal, or that it has left its branch. Sends no requests
 * to the backend.
 */

import { clearBinding, getBinding, getTerminal, loadBinding, saveBinding } from "./binding";
import { parseDeviceRole } from "./device/terminalTag";
import { loadGrantPolicy } from "./grantPolicy";
import { clearGrantsForDevice, getGrant, loadGrants } from "./grants";
import { loadPendingRevoke } from "./pendingRevoke";
import { getBaseUrl, getTerminalServerUrl } from "./server";
import { logout } from "./session";
import { markStaffForRemoval } from "./staffRemoval";
import type { OfflineGrant, TerminalBinding } from "./types";

type TerminalState = { binding: TerminalBinding | null; grant: OfflineGrant | null };

/**
 * Reads the terminal's binding and the offline grants from storage. Returns the binding and the
 * active grant.
 */
export async function hydrateTerminalState(): Promise<TerminalState> {
  await Promise.all([loadBinding(), loadGrants(), loadGrantPolicy(), loadPendingRevoke()]);
  return { binding: getBinding(), grant: getGrant() };
}

type TerminalToBind = {
  terminalId: string;
  terminalCode: string;
  branchId: string;
  branchName: string;
  deviceId: string;
  tag: string;
  merchantName?: string;
  merchantType?: string;
  /**
   * The id of the paired cashier terminal, if the backend has named it. Without it, the stored id
   * stays if the device is bound to the same terminal again. The same applies to `pairedViewId`.
   */
  pairedKasirId?: string;
  pairedViewId?: string;
};

/**
 * Stores that the device is bound to a terminal. Call it when the backend has accepted the binding.
 * Signs the user out, and deletes the device's offline grants. If the device belonged to another
 * branch or server before, the other staff data are deleted, too. Calls the listeners of
 * `onTerminalChanged` if the terminal's code or branch has changed. Throws if a needed field is
 * missing, or if `tag` isn't one of `TERMINAL_TAGS`; nothing has changed in that case.
 */
export function adoptTerminalBinding(input: TerminalToBind): TerminalBinding {
  const terminalId = input.terminalId.trim();
  const terminalCode = input.terminalCode.trim();
  const branchId = input.branchId.trim();
  const branchName = input.branchName.trim();
  const deviceId = input.deviceId.trim();
  if (!terminalId || !terminalCode || !branchId || !branchName || !deviceId) {
    throw new Error("[session] adoptTerminalBinding: binding tak lengkap");
  }
  const tag = parseDeviceRole(input.tag);
  if (!tag) throw new Error("[session] adoptTerminalBinding: tag terminal tak dikenal");

  const previous = getBinding();
  const paired = previous?.terminalId === terminalId ? previous : undefined;
  const former = getTerminal();
  const isSameBranchAndServer =
    former.branchId === branchId && getTerminalServerUrl() === getBaseUrl();
  logout();
  if (former.branchId === "" || isSameBranchAndServer) clearGrantsForDevice(deviceId);
  else markStaffForRemoval();
  return saveBinding({
    terminalId,
    terminalCode,
    branchId,
    branchName,
    merchantName: input.merchantName?.trim() || previous?.merchantName || branchName,
    merchantType: input.merchantType || previous?.merchantType,
    tag,
    pairedKasirId: input.pairedKasirId || paired?.pairedKasirId,
    pairedViewId: input.pairedViewId || paired?.pairedViewId,
    deviceId,
    boundAt: new Date().toISOString(),
  });
}

/**
 * Releases the device from its branch, without a request to the backend. Signs the user out, and
 * nobody can sign in offline any more.
 */
export function exitBranchAll(): void {
  logout();
  markStaffForRemoval();
  clearBinding();
}
