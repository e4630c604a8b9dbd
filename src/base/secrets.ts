/**
 * Stores secrets, such as tokens and PIN hashes, in the device's secure storage. Calls for the same
 * key run one after another.
 */

import { secureStore } from "../platform/secureStore";
import { logAndReturn, logIfItFails } from "./failures";
import { runInOrder } from "./runInOrder";

/**
 * The pause before a second try. Android's keystore can fail for a moment, for example just after
 * the device has started.
 */
const PAUSE_MS = 500;

/**
 * Whether the keystore has failed twice in a row. Later calls are then tried only once. Otherwise
 * each of them would wait for `PAUSE_MS`, for example whenever a user types a PIN.
 */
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

/**
 * Stores a secret. Returns false if the device has no secure storage, or if the storage fails.
 * Nothing is stored then. After a failed write, the previous secret is deleted, too.
 */
export function saveSecret(key: string, text: string): Promise<boolean> {
  return runInOrder(key, async () => {
    try {
      if (!(await secureStore.isAvailable())) return false;
      await tryTwice(() => writeAndVerify(key, text));
      return true;
    } catch (error) {
      logAndReturn("write to the secure storage")(error);
      return false;
    }
  });
}

async function writeAndVerify(key: string, text: string): Promise<void> {
  try {
    await secureStore.set(key, text);
    // Some keystores accept a text, but can't return it later.
    if ((await secureStore.get(key)) !== text)
      throw new Error("the secure storage has lost a text");
  } catch (error) {
    // Otherwise the previous text would be read again after the next start.
    await remove(key);
    throw error;
  }
}

/** Returns null if there is no such secret, or if the secure storage fails. */
export function loadSecret(key: string): Promise<string | null> {
  return loadSecretOrReject(key).catch(() => null);
}

/**
 * Loads a secret; null if there is none. Unlike `loadSecret`, it rejects if the secure storage
 * fails. For callers that would otherwise overwrite a secret that they couldn't read.
 */
export function loadSecretOrReject(key: string): Promise<string | null> {
  return runInOrder(key, () => tryTwice(() => secureStore.get(key)));
}

export function removeSecret(key: string): Promise<void> {
  return runInOrder(key, () => remove(key));
}

function remove(key: string): Promise<void> {
  return logIfItFails("remove from the secure storage", () => secureStore.delete(key));
}
