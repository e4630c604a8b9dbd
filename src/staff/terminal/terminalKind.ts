import { getBinding } from "../../session/binding";
import { parseDeviceRole, type TerminalTag } from "../../session/device/terminalTag";

/**
 * Returns what a terminal is for: till, kitchen, customer display or queue board. If the backend
 * doesn't say so, the terminal to which this device is already bound keeps its kind. Returns null
 * for an unknown kind: this device must not be bound to such a terminal, because it couldn't use it
 * and would block it.
 */
export function findTerminalTag(terminal: { terminalId: string; tag: string }): TerminalTag | null {
  const bound = getBinding();
  return (
    parseDeviceRole(terminal.tag) ?? (bound?.terminalId === terminal.terminalId ? bound.tag : null)
  );
}
