import { useSyncExternalStore } from "react";
import { getBinding } from "../../session/binding";
import { sessionListeners } from "../../session/listeners";
import type { TerminalBinding } from "../../session/types";

/**
 * The terminal to which this device is bound. null if there is none, or if the device has only
 * claimed one by its code. Updates when that changes.
 */
export function useTerminalBinding(): TerminalBinding | null {
  return useSyncExternalStore(sessionListeners.subscribe, getBinding);
}
