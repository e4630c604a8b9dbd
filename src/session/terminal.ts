/** Tying the device to a terminal of a branch, and letting go of it. */

import { clearBinding, getBinding, getTerminal, loadBinding, saveBinding } from "./binding";
import { parseDeviceRole } from "./device/terminalTag";
import { leavePlace } from "./formerPlace";
import { loadGrantPolicy } from "./grantPolicy";
import { clearGrantsForDevice, getGrant, loadGrants } from "./grants";
import { loadPendingRevoke } from "./pendingRevoke";
import { getBaseUrl, getHomeAddress } from "./server";
import { logout } from "./session";
import type { OfflineGrant, TerminalBinding } from "./types";

type TerminalState = { binding: TerminalBinding | null; grant: OfflineGrant | null };

/** Resolves when all that ties the device to its terminal has been read from the store. */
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
  /** As the backend names them. Where it names none, a terminal that is bound anew keeps what it had. */
  pairedKasirId?: string;
  pairedViewId?: string;
};

/**
 * Makes the device a terminal: signs out whoever is here, ends the offline grants of this device and
 * tells the modules that need to know. Throws before any change when the record is incomplete.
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
  const isSamePlace = former.branchId === branchId && getHomeAddress() === getBaseUrl();
  logout();
  if (former.branchId === "" || isSamePlace) clearGrantsForDevice(deviceId);
  else leavePlace();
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

/** The device belongs to no branch any more, and nobody may sign in here offline. */
export function exitBranchAll(): void {
  logout();
  leavePlace();
  clearBinding();
}
