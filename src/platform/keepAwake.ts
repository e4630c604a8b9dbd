import { activateKeepAwakeAsync, deactivateKeepAwake } from "expo-keep-awake";
import type { StayAwake } from "./keepAwake.types";

const TAG = "tamboru";

const names = new Set<string>();
let lastChange: Promise<unknown> = Promise.resolve();

export const stayAwake: StayAwake = (name) => {
  names.add(name);
  updateKeepAwake();
  return () => {
    names.delete(name);
    updateKeepAwake();
  };
};

/**
 * Keeps the screen on as long as `names` isn't empty. Removes the tag before it sets it: on
 * Android, the package still has the tag of a closed window, and would ignore it for the new one.
 */
function updateKeepAwake(): void {
  lastChange = lastChange
    .then(() => deactivateKeepAwake(TAG))
    .catch(ignore)
    .then(() => (names.size > 0 ? activateKeepAwakeAsync(TAG) : undefined))
    .catch(ignore);
}

const ignore = () => {};
