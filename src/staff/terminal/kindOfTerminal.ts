import { getBinding } from "../../session/binding";
import { parseDeviceRole, type TerminalTag } from "../../session/device/terminalTag";

/**
 * null for a kind that the app doesn't know: bound at the backend, the terminal would be blocked by a device that
 * can't be it. One whose kind the backend no longer names keeps the one that it had on this device.
 */
export function findKind(terminal: { terminalId: string; tag: string }): TerminalTag | null {
  const bound = getBinding();
  return (
    parseDeviceRole(terminal.tag) ?? (bound?.terminalId === terminal.terminalId ? bound.tag : null)
  );
}
