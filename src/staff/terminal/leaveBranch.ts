/**
 * Ends the binding of this device to its terminal. This needs a supervisor's approval, but no
 * answer of the backend.
 */

import { ApiPath, fillPath } from "../../backend/api/apiPath";
import { requestFromBackend } from "../../backend/api/classifyAnswer";
import { releaseTerminal } from "../../backend/api/terminalBinding";
import { tr } from "../../base/i18n/lookup";
import { setDeviceRoleForTag } from "../../session/device/deviceRole";
import { exitBranchAll } from "../../session/terminal";
import type { TerminalBinding } from "../../session/types";
import { approveByPin } from "../access/supervisor";
import { MIN_PIN_DIGITS } from "../pins/digits";
import { deletePrinterStations } from "./deletePrinterStations";

type LeaveApproval = { ok: true; approvedBy: string } | { ok: false; message: string };

export async function approveLeavingBranch(pin: string): Promise<LeaveApproval> {
  if (pin.length < MIN_PIN_DIGITS) return { ok: false, message: tr("sup_invalid") };
  const result = await approveByPin(pin, "settings.edit");
  if (!result.ok) return { ok: false, message: result.message };
  return { ok: true, approvedBy: `owner:${result.userId?.trim() || "unknown"}` };
}

/**
 * Releases this device from its branch and signs the user out. Deletes the branch's staff, their
 * PINs and the list of printers from the device. Reports the release to the backend without waiting
 * for the answer.
 */
export function leaveBranch({ terminalId, deviceId }: TerminalBinding, approvedBy: string): void {
  // These requests carry the terminal's code and the session's token, so they are sent before both
  // are deleted.
  const unbind = fillPath(ApiPath.terminalUnbind, { id: terminalId });
  void requestFromBackend(unbind, { body: { ...(deviceId && { deviceId }), approvedBy } });
  if (deviceId) void releaseTerminal(terminalId, deviceId);

  exitBranchAll();
  setDeviceRoleForTag("full_access");
  deletePrinterStations();
}
