/**
 * The step of a sign-in at which the user chooses a terminal, on a device that isn't bound to one.
 * The device is then bound to the chosen terminal.
 */

import { readTerminal } from "../../backend/api/terminalApi";
import { tr } from "../../base/i18n/lookup";
import { setDeviceRoleForTag } from "../../session/device/deviceRole";
import { readMerchantTypeFromLoginBody } from "../../session/merchantType";
import { adoptTerminalBinding } from "../../session/terminal";
import {
  hasTakenTerminalOver,
  type LoginTerminal,
  normBranches,
  normTerminals,
  terminalOf,
} from "./answer";
import { needServerText } from "./needServerText";
import type { PickStage } from "./passwordStage";
import { openPinStage } from "./pendingPin";
import { findRefusal, type Refusal, refuseSignIn } from "./refusal";
import { callStaffLogin, hasSessionMaterial, type StaffLoginResult } from "./staffLogin";

type TerminalChoice = { branchId: string; terminalId: string; terminalPin: string };

type TerminalChoiceOutcome = { kind: "pin" } | Refusal;

/**
 * Returns what is preselected: the first branch, and its terminal if there is no other branch and
 * no other terminal. Only in that case, `isOnly` is true. Else `terminalId` is empty.
 */
export function defaultTerminalChoice({
  branches,
  terminals,
}: PickStage): TerminalChoice & { isOnly: boolean } {
  const branchId = branches[0]?.id ?? "";
  const offered = normTerminals(terminals, branchId);
  const isOnly = branches.length === 1 && offered.length === 1;
  return { branchId, terminalId: (isOnly && offered[0]?.id) || "", terminalPin: "", isOnly };
}

export async function submitTerminalChoice(
  stage: PickStage,
  { branchId, terminalId, terminalPin }: TerminalChoice,
  signal: AbortSignal,
): Promise<TerminalChoiceOutcome> {
  const chosen = normTerminals(stage.terminals, branchId).find(({ id }) => id === terminalId);
  if (branchId.trim() === "" || !chosen) return refuseSignIn(tr("pick_terminal_hint"));
  const merchantId = Number(branchId);
  const { username, password, deviceId } = stage;
  const result = await callStaffLogin(
    {
      username,
      password,
      deviceId,
      terminalCode: chosen.code,
      ...(Number.isFinite(merchantId) && merchantId > 0 ? { merchantId } : {}),
      ...(terminalPin.trim() ? { terminalPin: terminalPin.trim() } : {}),
    },
    { signal },
  );
  if (signal.aborted) return refuseSignIn("");
  if (hasSessionMaterial(result)) return bindToChosenTerminal(stage, branchId, chosen, result);
  return (
    findRefusal(result) ??
    refuseSignIn(result.reached ? tr("terminal_unbound_hint") : needServerText())
  );
}

function bindToChosenTerminal(
  stage: PickStage,
  branchId: string,
  chosen: LoginTerminal,
  { body }: StaffLoginResult,
): TerminalChoiceOutcome {
  const branches = [...normBranches(body.branches), ...stage.branches];
  const branchName = branches.find(({ id, name }) => id === branchId && name !== "")?.name ?? "";
  const terminal = terminalOf(body);
  const { pairedKasirId, pairedViewId } = readTerminal(body.terminal);
  try {
    const binding = adoptTerminalBinding({
      terminalId: terminal.id || chosen.id,
      terminalCode: terminal.code || chosen.code,
      branchId,
      branchName,
      merchantName: branchName,
      merchantType: readMerchantTypeFromLoginBody(body) || undefined,
      tag: terminal.tag || chosen.tag,
      deviceId: stage.deviceId,
      pairedKasirId,
      pairedViewId,
    });
    setDeviceRoleForTag(binding.tag);
  } catch (error) {
    return refuseSignIn((error instanceof Error && error.message) || needServerText());
  }
  const notice = hasTakenTerminalOver(body) ? tr("kicked_msg") : "";
  openPinStage({ kind: "online", username: stage.username, answer: body }, notice);
  return { kind: "pin" };
}
