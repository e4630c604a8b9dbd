import type { AppState } from "./appState.types";

const isActive = () => document.visibilityState !== "hidden";

export const appState: AppState = {
  isActive,
  subscribe: (listener) => {
    const tell = () => listener(isActive());
    document.addEventListener("visibilitychange", tell);
    return () => document.removeEventListener("visibilitychange", tell);
  },
};
