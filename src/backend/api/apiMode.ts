import { ignoreFailure } from "../../base/failures";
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
 * - `local`: nothing is sent, and every feature runs on local data.
 */
type ApiMode = "real" | "dummy" | "local";

/** Whether the app can talk to one server only. */
export const isServerFixed = () => buildSettings.apiBaseUrl !== "";

// A server that was chosen at build time takes the place of any other. Whoever hears of it may ask for the mode.
if (buildSettings.apiBaseUrl) {
  ignoreFailure("choose the built-in server", () => {
    setCustomBaseUrl(buildSettings.apiBaseUrl);
    setServerEnv("custom");
  });
}

export function getApiMode(): ApiMode {
  if (isServerFixed()) return "real";
  if (buildSettings.dummy === "1") return "dummy";
  return getServerEnv() === "custom" && getCustomBaseUrl().trim() ? "real" : "local";
}

/** For people who look for a fault: where answers come from, and who asks. */
export function describeSource(): string {
  return `${getApiMode()}:${getTerminal().terminalCode || "tanpa-terminal"}`;
}
