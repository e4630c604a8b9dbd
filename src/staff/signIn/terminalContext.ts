import { withTimeout } from "../../base/withTimeout";
import { getBinding } from "../../session/binding";
import { getDeviceId } from "../../session/device/deviceId";
import { hydrateTerminalState } from "../../session/terminal";
import type { TerminalBinding } from "../../session/types";

const STORE_MS = 5000;

/** null: the device belongs to no terminal. */
export async function resolveTermCtx(): Promise<TerminalBinding | null> {
  await withTimeout(hydrateTerminalState(), STORE_MS).catch(() => null);
  return getBinding();
}

/** The id that the terminal was bound with, else the device's own; empty when neither can be had. */
export async function deviceIdOf(context: TerminalBinding | null): Promise<string> {
  return context?.deviceId || (await withTimeout(getDeviceId(), STORE_MS).catch(() => ""));
}
