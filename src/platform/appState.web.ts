/*
 * Derives the active flag from the page's visibility, on request and at each change.
 */
import type { AppState } from "./appState.types";

const isActive = () => document.visibilityState !== "hidden";

export const appState: AppState = {
  isActive,
  subscribe: (listener) => {
    // Kept in a constant, because removing a listener needs the same function object.
    const notify = () => listener(isActive());
    document.addEventListener("visibilitychange", notify);
    return () => document.removeEventListener("visibilitychange", notify);
  },
};
