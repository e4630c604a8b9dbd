import type { AppState } from "./appState.types";

let active = true;
const listeners = new Set<(active: boolean) => void>();

/** Brings the app to the foreground, or sends it to the background. */
export function setAppActive(isActive: boolean): void {
  if (isActive === active) return;
  active = isActive;
  for (const listener of [...listeners]) listener(active);
}

export const appState: AppState = {
  isActive: () => active,
  subscribe: (listener) => {
    const own = (isActive: boolean) => listener(isActive);
    listeners.add(own);
    return () => {
      listeners.delete(own);
    };
  },
};
