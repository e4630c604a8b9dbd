/**
 * What this device is used for, such as kitchen or customer display. This can be changed, but not
 * removed.
 */

import { callListener, createListeners, type Unsubscribe } from "../../base/listeners";
import { createStoredValue } from "../../base/storedValue";
import { normalizeTag, type TerminalTag } from "./terminalTag";

const listeners = createListeners<[TerminalTag]>();

const role = createStoredValue<TerminalTag>({
  key: "tamboru.device.role",
  initial: "view_pelanggan",
  parse: (text) => normalizeTag(text) ?? undefined,
  format: (tag) => tag,
  onLoaded: (tag) => listeners.notify(tag),
});

/**
 * Returns what this device is used for. If that was never set, or hasn't been read from storage
 * yet, returns the tag of a customer display.
 */
export const getDeviceRole = role.get;

export function setDeviceRole(value: unknown): void {
  const tag = normalizeTag(value);
  if (tag === null) {
    console.warn("[deviceRole] setDeviceRole: nilai tak dikenal, diabaikan.");
    return;
  }
  role.set(tag);
  listeners.notify(tag);
}

/**
 * Sets the device's role and returns it as a tag. For an unknown value, the role stays as it is,
 * and "full_access" is returned.
 */
export function setDeviceRoleForTag(value: unknown): TerminalTag {
  setDeviceRole(value);
  return normalizeTag(value) ?? "full_access";
}

/** Calls the listener with the device's role: now, and after each change. */
export function subscribeDeviceRole(listener: (role: TerminalTag) => void): Unsubscribe {
  const unsubscribe = listeners.subscribe(listener);
  callListener(listener, role.get());
  return unsubscribe;
}
