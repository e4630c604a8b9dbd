import { activateKeepAwakeAsync, deactivateKeepAwake } from "expo-keep-awake";
import type { StayAwake } from "./keepAwake.types";

const TAG = "tamboru";

const names = new Set<string>();
let lastChange: Promise<unknown> = Promise.resolve();

export const stayAwake: StayAwake = (name) => {
  names.add(name);
  applyNames();
  return () => {
    names.delete(name);
    applyNames();
  };
};

/**
 * Removes the tag before it is set. On Android the package keeps a tag whose window has closed, and as long as it has
 * one, it doesn't keep a new window on.
 */
function applyNames(): void {
  lastChange = lastChange
    .then(() => deactivateKeepAwake(TAG))
    .catch(ignore)
    .then(() => (names.size > 0 ? activateKeepAwakeAsync(TAG) : undefined))
    .catch(ignore);
}

const ignore = () => {};
