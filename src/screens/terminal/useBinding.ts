import { useSyncExternalStore } from "react";
import { getBinding } from "../../session/binding";
import { sessionListeners } from "../../session/listeners";
import type { TerminalBinding } from "../../session/types";

/** The terminal that this device is bound to, followed as it changes; null when it is none. */
export function useBinding(): TerminalBinding | null {
  return useSyncExternalStore(sessionListeners.subscribe, getBinding);
}
