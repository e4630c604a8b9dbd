/** How this device becomes the terminal that somebody has picked for it. */

import { isAboutPin } from "../../backend/api/answers";
import {
  type BoundAnswer,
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
import { findKind } from "./kindOfTerminal";

export type PickedTerminal = {
  branchId: string;
  branchName: string;
  terminalId: string;
  terminalCode: string;
  terminalName: string;
  tag: string;
};

/** What the user sees next. */
export type BindingStep =
  | { at: "pin"; error?: BindingError }
  /** Another device is the terminal. The message is the backend's, and empty when it gave none. */
  | { at: "takeover"; message: string; error?: BindingError }
  /** The id is of the user whose session this has ended, and empty when it has ended none. */
  | { at: "done"; kickedUserId: string };

/** The key of a text. */
export type BindingError =
  | "terminal_pin_hint"
  | "bind_failed"
  | "need_be"
  | "sup_offline"
  /** The device's store doesn't say who it is. It may in a moment. */
  | "shift_db_error";

type Show = (step: BindingStep) => void;

/** Trimmed; the branch's id and the terminal's code stand in for names that are missing. */
export function tidyPick(pick: PickedTerminal): PickedTerminal {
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

/** Binds the device, unless another one is the terminal: the user is asked about that first. */
export async function bindDevice(pick: PickedTerminal, pin: string, show: Show): Promise<void> {
  if (pin.length < MIN_PIN_DIGITS) return show({ at: "pin", error: "terminal_pin_hint" });
  // Asked now: once the backend has bound the terminal, a device that can't keep it would block it.
  const isForeignKind = pick.tag !== "" && !normalizeTag(pick.tag);
  if (!pick.terminalId || !pick.terminalCode || !pick.branchId || isForeignKind) {
    return show({ at: "pin", error: "bind_failed" });
  }
  show({ at: "pin" });
  const deviceId = await getDeviceId().catch(() => "");
  if (!deviceId) return show({ at: "pin", error: "shift_db_error" });
  const check = await validateTerminalPin(pick.terminalId, pin);
  if (check.ok && !check.data.valid) return show({ at: "pin", error: "bind_failed" });
  // Worth going on: the backend looks at the PIN again when it binds.
  if (!check.ok) show({ at: "pin", error: "need_be" });

  const answer = await bindTerminal(pick.terminalId, pin, deviceId);
  if (answer.ok) {
    return show(adopt(pick, deviceId, answer.data) ?? { at: "pin", error: "bind_failed" });
  }
  const { status, serverMessage: message = "" } = answer;
  // Nobody needs a session to become a terminal, so a 401 is about the PIN.
  if (answer.is === "silent" && status !== 401) {
    return show({ at: "pin", error: errorOf(answer) });
  }
  show(status === 409 ? { at: "takeover", message } : { at: "pin", error: "bind_failed" });
}

/** Takes the terminal from the device that holds it; `message` is what the user has agreed to. */
export async function takeTerminalOver(
  pick: PickedTerminal,
  pin: string,
  message: string,
  show: Show,
): Promise<void> {
  show({ at: "takeover", message });
  const deviceId = await getDeviceId().catch(() => "");
  if (!deviceId) return show({ at: "takeover", message, error: "shift_db_error" });
  const answer = await claimTerminalPin(pick.terminalId, pin, deviceId);
  if (answer.ok) {
    const done = adopt(pick, deviceId, answer.data);
    return show(done ?? { at: "takeover", message, error: "bind_failed" });
  }
  if (answer.status === 401) return show({ at: "pin", error: "bind_failed" });
  if (answer.is === "refused") {
    const { status, errorCode = "", serverMessage } = answer;
    const isPinWrong = status === 423 || isAboutPin(errorCode);
    if (isPinWrong) return show({ at: "pin", error: "bind_failed" });
    if (status === 409 && serverMessage) return show({ at: "takeover", message: serverMessage });
  }
  show({ at: "takeover", message, error: errorOf(answer) });
}

function errorOf({ reason }: { reason: "need_be" | "offline" }): BindingError {
  return reason === "need_be" ? "need_be" : "sup_offline";
}

/** Keeps here what the backend has granted; undefined when there is too little to keep. */
function adopt(
  pick: PickedTerminal,
  deviceId: string,
  { bound, tag, kickedUserId, pairedKasirId, pairedViewId }: BoundAnswer,
): BindingStep | undefined {
  if (!bound) return undefined;
  const kind = tag || findKind(pick);
  if (!kind) {
    // No device could be that terminal while this one holds it at the backend.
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
