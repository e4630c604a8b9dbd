/*
 * Reduces React Native's app states to an active flag, which can be read at once or followed
 * through a subscription.
 */
import { type AppStateStatus, AppState as lifecycle } from "react-native";
import type { AppState } from "./appState.types";

/**
 * A null state counts as active.
 */
const isActive = (state: AppStateStatus | null) => state !== "background" && state !== "inactive";

export const appState: AppState = {
  isActive: () => isActive(lifecycle.currentState),
  subscribe: (listener) => {
    const subscription = lifecycle.addEventListener("change", (state) => listener(isActive(state)));
    return () => subscription.remove();
  },
};
