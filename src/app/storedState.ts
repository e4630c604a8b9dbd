import { ignoreFailure } from "../base/failures";
import { getBinding } from "../session/binding";
import { setDeviceRoleForTag } from "../session/device/deviceRole";
import { parseDeviceRole } from "../session/device/terminalTag";
import { loadServerState } from "../session/server";
import { getSession, subscribeSession } from "../session/session";
import { hydrateTerminalState } from "../session/terminal";

/** How long the first screen waits for a stored session. */
const SESSION_WAIT_MS = 1000;

/**
 * Loads what the first screen depends on and tells whether the device is bound to a terminal. It never
 * fails, since the app must open whatever happens. `onWait` is called when only a stored session is
 * still waited for.
 */
export async function restoreState(onWait?: () => void): Promise<{ bound: boolean }> {
  try {
    const [{ binding }] = await Promise.all([hydrateTerminalState(), loadServerState()]);
    const session = waitForSession();
    onWait?.();
    await session;
    if (binding && parseDeviceRole(binding.tag)) {
      ignoreFailure("set the device's role", () => setDeviceRoleForTag(binding.tag));
    }
    return { bound: !!binding?.terminalId };
  } catch {
    return { bound: getBinding() !== null };
  }
}

/** Until the first session event, or for a second on a device where nobody is signed in. */
function waitForSession(): Promise<void> {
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
      unsubscribe = subscribeSession(finish);
      // Called during the subscription itself, it had nothing to unsubscribe yet.
      if (finished) unsubscribe();
      // Starts the read of the stored session.
      getSession();
    } catch {
      finish();
    }
  });
}
