/** Binds this device to the terminal that the user has chosen. */

import { isPinErrorCode } from "../../backend/api/answers";
import {
  type BindingResult,
  bindTerminal,
  claimTerminalPin,
  releaseTerminal,
  validateTerminalPin,
} from "../../backend/api/terminalBinding";
import { getDeviceId } from "../../session/device/deviceId";
import { setDeviceRoleForTag } from "../../session/device/deviceRole";
import { normalizeTag } from "../../session/device/terminalTag";
import { adoptTerminalBinding } from "../../session/terminal";
import { MIN_PIN_DIGITS } from "../pins/digits";
import { findTerminalTag } from "./terminalKind";

export type PickedTerminal = {
  branchId: string;
  branchName: string;
  terminalId: string;
  terminalCode: string;
  terminalName: string;
  tag: string;
};

/** The step that the user sees next. */
export type BindingStep =
  | { at: "pin"; error?: BindingError }
  /**
   * Another device is bound to this terminal, so the user must agree to a takeover. `message`: the
   * backend's text; empty if it sent none.
   */
  | { at: "takeover"; message: string; error?: BindingError }
  /**
   * `kickedUserId`: the user whose session on this terminal was ended by the binding; empty if
   * there was none.
   */
  | { at: "done"; kickedUserId: string };

/** The key of the error text. */
export type BindingError =
  | "terminal_pin_hint"
  | "bind_failed"
  | "need_be"
  | "sup_offline"
  /** This device's own id can't be read at the moment. */
  | "shift_db_error";

type ShowStep = (step: BindingStep) => void;

/**
 * Trims all texts. Replaces a missing branch name by the branch's id, and a missing terminal name
 * by the terminal's code.
 */
export function normalizePickedTerminal(pick: PickedTerminal): PickedTerminal {
  const branchId = pick.branchId.trim();
  const terminalCode = pick.terminalCode.trim();
  return {
    branchId,
    branchName: pick.branchName.trim() || branchId,
    terminalId: pick.terminalId.trim(),
    terminalCode,
    terminalName: pick.terminalName.trim() || terminalCode,
    tag: pick.tag.trim(),
  };
}

/**
 * Binds this device to the terminal. Calls `show` with each step. If another device is bound to the
 * terminal, the last step is "takeover". Call `takeTerminalOver` if the user agrees to it.
 */
export async function bindToTerminal(
  pick: PickedTerminal,
  pin: string,
  show: ShowStep,
): Promise<void> {
  if (pin.length < MIN_PIN_DIGITS) return show({ at: "pin", error: "terminal_pin_hint" });
  // Checked before the backend binds the terminal. Otherwise the terminal would be blocked by a
  // device that can't use it.
  const isUnknownKind = pick.tag !== "" && !normalizeTag(pick.tag);
  if (!pick.terminalId || !pick.terminalCode || !pick.branchId || isUnknownKind) {
    return show({ at: "pin", error: "bind_failed" });
  }
  show({ at: "pin" });
  const deviceId = await getDeviceId().catch(() => "");
  if (!deviceId) return show({ at: "pin", error: "shift_db_error" });
  const check = await validateTerminalPin(pick.terminalId, pin);
  if (check.ok && !check.data.valid) return show({ at: "pin", error: "bind_failed" });
  // Goes on even if the PIN couldn't be checked, because the backend checks it again when it binds
  // the terminal.
  if (!check.ok) show({ at: "pin", error: "need_be" });

  const answer = await bindTerminal(pick.terminalId, pin, deviceId);
  if (answer.ok) {
    return show(storeBinding(pick, deviceId, answer.data) ?? { at: "pin", error: "bind_failed" });
  }
  const { status, serverMessage: message = "" } = answer;
  // Binding needs no session. So a 401 means that the PIN is wrong.
  if (answer.is === "silent" && status !== 401) {
    return show({ at: "pin", error: toBindingError(answer) });
  }
  show(status === 409 ? { at: "takeover", message } : { at: "pin", error: "bind_failed" });
}

/**
 * Takes the terminal over from the device that is bound to it. `message`: the text to which the
 * user has agreed.
 */
export async function takeTerminalOver(
  pick: PickedTerminal,
  pin: string,
  message: string,
  show: ShowStep,
): Promise<void> {
  show({ at: "takeover", message });
  const deviceId = await getDeviceId().catch(() => "");
  if (!deviceId) return show({ at: "takeover", message, error: "shift_db_error" });
  const answer = await claimTerminalPin(pick.terminalId, pin, deviceId);
  if (answer.ok) {
    const done = storeBinding(pick, deviceId, answer.data);
    return show(done ?? { at: "takeover", message, error: "bind_failed" });
  }
  if (answer.status === 401) return show({ at: "pin", error: "bind_failed" });
  if (answer.is === "refused") {
    const { status, errorCode = "", serverMessage } = answer;
    const isPinWrong = status === 423 || isPinErrorCode(errorCode);
    if (isPinWrong) return show({ at: "pin", error: "bind_failed" });
    if (status === 409 && serverMessage) return show({ at: "takeover", message: serverMessage });
  }
  show({ at: "takeover", message, error: toBindingError(answer) });
}

function toBindingError({ reason }: { reason: "need_be" | "offline" }): BindingError {
  return reason === "need_be" ? "need_be" : "sup_offline";
}

/**
 * Stores the binding. Returns undefined if the backend hasn't bound the terminal, if the kind of
 * terminal is unknown, or if a needed field is missing.
 */
function storeBinding(
  pick: PickedTerminal,
  deviceId: string,
  { bound, tag, kickedUserId, pairedKasirId, pairedViewId }: BindingResult,
): BindingStep | undefined {
  if (!bound) return undefined;
  const kind = tag || findTerminalTag(pick);
  if (!kind) {
    // This device can't be used as this terminal. Releases it in the backend, so that another
    // device can.
    void releaseTerminal(pick.terminalId, deviceId);
    return undefined;
  }
  try {
    const binding = adoptTerminalBinding({
      ...pick,
      merchantName: pick.branchName,
      tag: kind,
      deviceId,
      pairedKasirId,
      pairedViewId,
    });
    setDeviceRoleForTag(binding.tag);
    return { at: "done", kickedUserId };
  } catch {
    return undefined;
  }
}
