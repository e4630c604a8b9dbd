/** How a device stops being a terminal. It needs a supervisor, but no backend. */

import { ApiPath, fillPath } from "../../backend/api/apiPath";
import { releaseTerminal } from "../../backend/api/terminalBinding";
import { askMerchant } from "../../backend/api/verdict";
import { tr } from "../../base/i18n/lookup";
import { setDeviceRoleForTag } from "../../session/device/deviceRole";
import { exitBranchAll } from "../../session/terminal";
import type { TerminalBinding } from "../../session/types";
import { approveByPin } from "../access/supervisor";
import { MIN_PIN_DIGITS } from "../pins/digits";
import { forgetPrinters } from "./forgetPrinters";

type LeavingConsent = { ok: true; approvedBy: string } | { ok: false; message: string };

export async function askToLeave(pin: string): Promise<LeavingConsent> {
  if (pin.length < MIN_PIN_DIGITS) return { ok: false, message: tr("sup_invalid") };
  const result = await approveByPin(pin, "settings.edit");
  if (!result.ok) return { ok: false, message: result.message };
  return { ok: true, approvedBy: `owner:${result.userId?.trim() || "unknown"}` };
}

/** Tells the backend without waiting for it, and clears what made the device a terminal. */
export function leaveBranch({ terminalId, deviceId }: TerminalBinding, approvedBy: string): void {
  // Both requests carry the terminal's own headers, so they leave before anything is cleared.
  const unbind = fillPath(ApiPath.terminalUnbind, { id: terminalId });
  void askMerchant(unbind, { body: { ...(deviceId && { deviceId }), approvedBy } });
  if (deviceId) void releaseTerminal(terminalId, deviceId);

  exitBranchAll();
  setDeviceRoleForTag("full_access");
  forgetPrinters();
}
