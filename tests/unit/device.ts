import { type DemoBackend, startDemoBackend } from "../../demo/backend";
import { setCustomBaseUrl, setServerEnv, setTerminal } from "../../src/config/server";
import { saveSession } from "../../src/session/session";
import type { Session } from "../../src/session/types";

/** Gives the device a merchant's backend of its own, as the front cashier terminal of a branch. */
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

/** Signs a staff member in on the device, with tokens that the backend knows. */
export function signIn(backend: DemoBackend, username = "bima"): Session {
  const { userId, loginAt, accessToken, refreshToken } = backend.signIn(username);
  return saveSession({ userId, username, loginAt, authToken: accessToken, refreshToken });
}
