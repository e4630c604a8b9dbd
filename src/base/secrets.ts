/**
 * Texts that must not lie open in the device's store. Calls for one key take effect in the order in
 * which they were made.
 */

import { secureStore } from "../platform/secureStore";
import { ignoreFailure, noteFailure } from "./failures";
import { inTurn } from "./turns";

/** The pause before a second try. Android's keystore can fail for a moment, for example just after the device has started. */
const PAUSE_MS = 500;

/** Whether the keystore has failed twice in a row. Later calls are tried once, so that no PIN waits for the pause. */
let isBroken = false;

async function tryTwice<T>(call: () => Promise<T>): Promise<T> {
  try {
    return await call();
  } catch (error) {
    if (isBroken) throw error;
  }
  await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
  try {
    return await call();
  } catch (error) {
    isBroken = true;
    throw error;
  }
}

/** false: the device has no safe place, or it refused the text. Nothing is kept then. */
export function saveSecret(key: string, text: string): Promise<boolean> {
  return inTurn(key, async () => {
    try {
      if (!(await secureStore.isAvailable())) return false;
      await tryTwice(() => replace(key, text));
      return true;
    } catch (error) {
      noteFailure("write to the safe place")(error);
      return false;
    }
  });
}

async function replace(key: string, text: string): Promise<void> {
  try {
    await secureStore.set(key, text);
    // Some keystores take a text and can't give it back.
    if ((await secureStore.get(key)) !== text) throw new Error("the safe place has lost a text");
  } catch (error) {
    // Otherwise the text of before would come back with the next start.
    await remove(key);
    throw error;
  }
}

export function loadSecret(key: string): Promise<string | null> {
  return readSecret(key).catch(() => null);
}

/** As `loadSecret`, but rejects if the safe place fails: for callers that would write over an unread text. */
export function readSecret(key: string): Promise<string | null> {
  return inTurn(key, () => tryTwice(() => secureStore.get(key)));
}

export function removeSecret(key: string): Promise<void> {
  return inTurn(key, () => remove(key));
}

function remove(key: string): Promise<void> {
  return ignoreFailure("remove from the safe place", () => secureStore.delete(key));
}
