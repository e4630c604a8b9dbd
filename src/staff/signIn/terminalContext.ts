import { withTimeout } from "../../base/withTimeout";
import { getBinding } from "../../session/binding";
import { getDeviceId } from "../../session/device/deviceId";
import { hydrateTerminalState } from "../../session/terminal";
import type { TerminalBinding } from "../../session/types";

const READ_TIMEOUT_MS = 5000;

/**
 * Returns the terminal to which this device is bound. Returns null if there is none, or if it can't
 * be read within 5 seconds.
 */
export async function resolveTermCtx(): Promise<TerminalBinding | null> {
  await withTimeout(hydrateTerminalState(), READ_TIMEOUT_MS).catch(() => null);
  return getBinding();
}

/**
 * Returns the device id with which the terminal was bound, else the device's own. Empty if neither
 * can be read.
 */
export async function deviceIdOf(context: TerminalBinding | null): Promise<string> {
  return context?.deviceId || (await withTimeout(getDeviceId(), READ_TIMEOUT_MS).catch(() => ""));
}
