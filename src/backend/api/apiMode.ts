import { logIfItFails } from "../../base/failures";
import { buildSettings } from "../../platform/buildSettings";
import { getTerminal } from "../../session/binding";
import {
  getCustomBaseUrl,
  getServerEnv,
  setCustomBaseUrl,
  setServerEnv,
} from "../../session/server";

/**
 * - `real`: requests go to the network.
 * - `dummy`: requests are answered from the built-in examples.
 * - `local`: the device has no backend and works with its own data.
 */
type ApiMode = "real" | "dummy" | "local";

/** Whether the server was set when the app was built. If it was, users can't choose another one. */
export const isServerSetAtBuild = () => buildSettings.apiBaseUrl !== "";

// Applies the server that was set when the app was built. This stands below `isServerSetAtBuild`
// because the setters call listeners, which may call `getApiMode`.
if (buildSettings.apiBaseUrl) {
  logIfItFails("choose the built-in server", () => {
    setCustomBaseUrl(buildSettings.apiBaseUrl);
    setServerEnv("custom");
  });
}

export function getApiMode(): ApiMode {
  if (isServerSetAtBuild()) return "real";
  if (buildSettings.dummy === "1") return "dummy";
  return getServerEnv() === "custom" && getCustomBaseUrl().trim() ? "real" : "local";
}

/**
 * Describes where answers come from and which terminal this is, such as "real:T01". For finding
 * faults.
 */
export function describeSource(): string {
  return `${getApiMode()}:${getTerminal().terminalCode || "tanpa-terminal"}`;
}
