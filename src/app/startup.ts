import { initDb } from "../lib/db/database";
import { setDeviceRoleForTag } from "../lib/device/deviceRole";
import { parseDeviceRole } from "../lib/device/terminalTag";
import { ignoreFailure } from "../lib/listeners";
import { restoreBranchSettings } from "../lib/merchantProfile";
import type { RootServices } from "./services";

/** How long the first screen waits for a stored session. */
const SESSION_WAIT_MS = 1000;

/**
 * Loads what the first screen depends on and tells whether the device is bound to a terminal. No
 * failure gets out, since the app must open whatever happens. null: the root has gone meanwhile.
 */
export async function runStateTask(
  services: RootServices,
  isMounted: () => boolean,
): Promise<{ bound: boolean } | null> {
  try {
    await services.loadServerState();
    const { binding } = await services.hydrateTerminalState();
    await waitForSession(services);
    if (!isMounted()) return null;
    services.flushPendingRevokes().catch(() => {});
    services.restoreAutoSyncPrefs().catch(() => {});
    if (binding && parseDeviceRole(binding.tag)) {
      ignoreFailure(() => setDeviceRoleForTag(binding.tag));
    }
    return { bound: !!binding?.terminalId };
  } catch {
    return isMounted() ? { bound: services.getBinding() !== null } : null;
  }
}

/** Until the first session event, or for a second on a device where nobody is signed in. */
function waitForSession(services: RootServices): Promise<void> {
  return new Promise((resolve) => {
    let unsubscribe = () => {};
    const timer = setTimeout(finish, SESSION_WAIT_MS);
    let finished = false;
    function finish() {
      finished = true;
      clearTimeout(timer);
      unsubscribe();
      resolve();
    }
    try {
      unsubscribe = services.subscribeSession(finish);
      // Called during the subscription itself, it had nothing to unsubscribe yet.
      if (finished) unsubscribe();
      // Starts the read of the stored session.
      services.getSession();
    } catch {
      finish();
    }
  });
}

/** Opens the database and makes sure of its first data. Rejects when the database can't be opened. */
export async function runDataTask(services: RootServices): Promise<void> {
  services.loadServerState().catch(() => {});
  await initDb();
  await restoreBranchSettings();
  try {
    await services.seedIfEmpty();
  } catch (error) {
    console.warn("[seed] seedIfEmpty failed", error);
  }
}
