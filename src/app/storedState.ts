import { logIfItFails } from "../base/failures";
import { getBinding } from "../session/binding";
import { setDeviceRoleForTag } from "../session/device/deviceRole";
import { parseDeviceRole } from "../session/device/terminalTag";
import { loadServerState } from "../session/server";
import { getSession, subscribeSession } from "../session/session";
import { hydrateTerminalState } from "../session/terminal";

/** How long the app waits for a stored session before it shows the first screen. */
const SESSION_WAIT_MS = 1000;

/**
 * Loads the state that decides which screen is first. Returns whether the device is bound to a
 * terminal. Never rejects, because the app must always open. `onWait`: called when everything but
 * the session has been read.
 */
export async function restoreState(onWait?: () => void): Promise<{ bound: boolean }> {
  try {
    const [{ binding }] = await Promise.all([hydrateTerminalState(), loadServerState()]);
    const session = waitForSession();
    onWait?.();
    await session;
    if (binding && parseDeviceRole(binding.tag)) {
      logIfItFails("set the device's role", () => setDeviceRoleForTag(binding.tag));
    }
    return { bound: !!binding?.terminalId };
  } catch {
    return { bound: getBinding() !== null };
  }
}

/**
 * Waits until the stored session has been read, but for `SESSION_WAIT_MS` at most. If no session is
 * stored, it usually waits that long.
 */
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
      // `finish` was called while subscribing, before `unsubscribe` was set.
      if (finished) unsubscribe();
      // Starts reading the stored session.
      getSession();
    } catch {
      finish();
    }
  });
}
