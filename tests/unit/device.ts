import { type DemoBackend, startDemoBackend } from "../../demo/backend";
import { setTerminal } from "../../src/session/binding";
import { confirmTerminalServerUrl, setCustomBaseUrl, setServerEnv } from "../../src/session/server";
import { saveSession } from "../../src/session/session";
import { adoptTerminalBinding } from "../../src/session/terminal";
import type { Session } from "../../src/session/types";

export const DEVICE_ID = "0123456789abcdef";

/**
 * Starts a merchant's backend, and sets the device up to use it as the first till of a branch. In
 * the backend, the terminal isn't bound to this device yet: `bindDevice` does that.
 */
export async function connectDevice(): Promise<DemoBackend> {
  const backend = await startDemoBackend();
  setCustomBaseUrl(backend.url);
  setServerEnv("custom");
  setTerminal({
    terminalCode: "KMGKSR1",
    branchId: "B001",
    branchName: "Kopi Lembayung Kemang",
    tag: "kasir",
    terminalIdBe: "11",
  });
  return backend;
}

/** Binds the device to its terminal, on the device and in the backend. */
export function bindDevice(backend: DemoBackend): void {
  const [branch] = backend.merchant.branches;
  const terminal = branch?.terminals.find(({ id }) => id === "11");
  if (!branch || !terminal) throw new Error("The merchant has no terminal 11.");
  terminal.deviceId = DEVICE_ID;
  // Accepts the new backend as the merchant's known server. Each test has one at another address.
  confirmTerminalServerUrl();
  adoptTerminalBinding({
    terminalId: terminal.id,
    terminalCode: terminal.code,
    branchId: branch.id,
    branchName: branch.name,
    deviceId: DEVICE_ID,
    tag: terminal.tag,
  });
}

/** Signs a staff member in on the device, with tokens that the backend accepts. */
export function signIn(backend: DemoBackend, username = "bima"): Session {
  const { userId, loginAt, accessToken, refreshToken } = backend.signIn(username);
  return saveSession({ userId, username, loginAt, authToken: accessToken, refreshToken });
}

/** Starts a merchant's backend, binds the device to its till, and signs a cashier in. */
export async function connectTill(username?: string): Promise<DemoBackend> {
  const backend = await connectDevice();
  bindDevice(backend);
  signIn(backend, username);
  return backend;
}
