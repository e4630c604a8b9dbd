/**
 * Binds this device to a terminal, for the first time or anew: the user chooses a branch and one of
 * its terminals, and types the terminal's PIN. Each function returns the step that the user sees
 * next.
 */

import { notifyTerminalVerification } from "../../backend/api/olderRoutes";
import type { BranchInfo, TerminalInfo } from "../../backend/api/terminalApi";
import { bindTerminal } from "../../backend/api/terminalBinding";
import * as contract from "../../backend/api/terminalContract";
import { logAndReturn } from "../../base/failures";
import { setDeviceRoleForTag } from "../../session/device/deviceRole";
import { adoptTerminalBinding } from "../../session/terminal";
import type { TerminalBinding } from "../../session/types";
import { MIN_PIN_DIGITS } from "../pins/digits";
import { deletePrinterStations } from "./deletePrinterStations";
import { findTerminalTag } from "./terminalKind";

export type InstallStep =
  | { at: "start"; error?: InstallError }
  | { at: "branch"; branches: BranchInfo[] }
  | { at: "terminal"; branch: BranchInfo; terminals: TerminalInfo[] }
  | ({ at: "pin"; error?: InstallError } & InstallChoice)
  /** `tookOver`: another user was signed in on this terminal. That session has ended. */
  | { at: "done"; binding: TerminalBinding; tookOver: boolean };

export type InstallChoice = { branch: BranchInfo; terminal: TerminalInfo };

/** The key of the error text. */
export type InstallError =
  | "inst_no_contract"
  | "inst_branch_fail"
  | "inst_term_fail"
  | "inst_term_empty"
  | "inst_term_pin_short"
  | "inst_bind_fail"
  | "shift_db_error";

export async function listBranches(): Promise<InstallStep> {
  if (!contract.isContractConfigured()) return { at: "start", error: "inst_no_contract" };
  const { branches } = await contract.fetchBranches();
  return branches.length > 0
    ? { at: "branch", branches }
    : { at: "start", error: "inst_branch_fail" };
}

export async function listTerminals(branch: BranchInfo): Promise<InstallStep> {
  const { ok, terminals } = await contract.fetchTerminals(branch.id);
  if (!ok) return { at: "start", error: "inst_term_fail" };
  return terminals.length > 0
    ? { at: "terminal", branch, terminals }
    : { at: "start", error: "inst_term_empty" };
}

export async function bindChosenTerminal(
  choice: InstallChoice,
  typedPin: string,
): Promise<InstallStep> {
  const { branch, terminal } = choice;
  const { terminalId, terminalCode, pairedKasirId } = terminal;
  const pin = typedPin.trim();
  if (pin.length < MIN_PIN_DIGITS) return { at: "pin", ...choice, error: "inst_term_pin_short" };

  // Checked before the backend binds the terminal. Otherwise the terminal would be blocked by a
  // device that can't use it.
  const tag = findTerminalTag(terminal);
  const isComplete = [terminalId, terminalCode, branch.id, branch.name].every((text) =>
    text.trim(),
  );
  if (!tag || !isComplete) return { at: "pin", ...choice, error: "inst_bind_fail" };

  const deviceId = await contract.getContractDeviceId().catch(() => "");
  if (!deviceId) return { at: "pin", ...choice, error: "shift_db_error" };
  const answer = await bindTerminal(terminalId, pin, deviceId, contract.postWithoutSession);
  if (!answer.ok || !answer.data.bound) return { at: "pin", ...choice, error: "inst_bind_fail" };

  const binding = adoptTerminalBinding({
    branchId: branch.id,
    branchName: branch.name,
    terminalId,
    terminalCode,
    merchantName: branch.name,
    tag,
    deviceId,
    pairedKasirId,
  });
  setDeviceRoleForTag(tag);
  // Not awaited: the binding has opened a new stack of screens, and the next step must be shown on
  // it immediately.
  deletePrinterStations();
  notifyTerminalVerification("verified").catch(logAndReturn("report a verified terminal"));
  return { at: "done", binding, tookOver: answer.data.kickedUserId !== "" };
}
