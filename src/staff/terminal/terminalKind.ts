import { getBinding } from "../../session/binding";
import { parseDeviceRole, type TerminalTag } from "../../session/device/terminalTag";

/**
 * Returns what a terminal is used for, for example as a till. If its `tag` is empty or unknown, the
 * terminal to which this device is already bound keeps its kind. Returns null for any other
 * terminal without a known tag. This device must not be bound to it: it couldn't use the terminal
 * and would block it.
 */
export function findTerminalTag(terminal: { terminalId: string; tag: string }): TerminalTag | null {
  const bound = getBinding();
  return (
    parseDeviceRole(terminal.tag) ?? (bound?.terminalId === terminal.terminalId ? bound.tag : null)
  );
}
