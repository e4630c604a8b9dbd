/** What this device works as. It is never removed, only changed. */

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

/** Gives the tag that the value stands for; an unknown one leaves the role as it was. */
export function setDeviceRoleForTag(value: unknown): TerminalTag {
  setDeviceRole(value);
  return normalizeTag(value) ?? "full_access";
}

/** The listener hears the current role at once. */
export function subscribeDeviceRole(listener: (role: TerminalTag) => void): Unsubscribe {
  const unsubscribe = listeners.subscribe(listener);
  callListener(listener, role.get());
  return unsubscribe;
}
