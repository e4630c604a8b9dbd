import { secureStore } from "../platform/secureStore";
import { ignoreFailure, noteFailure } from "./failures";
import { inTurn } from "./turns";

/**
 * Texts that must not lie open in the device's store. Calls for one key take effect in the order in
 * which they were made.
 */

/** false: the device has no safe place, or it refused the text. Nothing is kept then. */
export function saveSecret(key: string, text: string): Promise<boolean> {
  return inTurn(key, async () => {
    try {
      if (await secureStore.isAvailable()) {
        await secureStore.set(key, text);
        return true;
      }
    } catch (error) {
      noteFailure("write to the safe place")(error);
    }
    // Otherwise the text of before would come back with the next start.
    await remove(key);
    return false;
  });
}

export function loadSecret(key: string): Promise<string | null> {
  return inTurn(key, async () => {
    try {
      return await secureStore.get(key);
    } catch {
      return null;
    }
  });
}

export function removeSecret(key: string): Promise<void> {
  return inTurn(key, () => remove(key));
}

function remove(key: string): Promise<void> {
  return ignoreFailure("remove from the safe place", () => secureStore.delete(key));
}
