import type { OnSystemBack } from "./systemBack.types";

/**
 * All listeners, the oldest first. Each subscription is an object of its own, so that a function
 * can subscribe twice.
 */
const subscriptions = new Set<{ listener: () => boolean }>();

export const addBackListener: OnSystemBack = (listener) => {
  const subscription = { listener };
  subscriptions.add(subscription);
  return () => {
    subscriptions.delete(subscription);
  };
};

/** Calls the listeners, the newest first, until one returns true. Returns whether one did. */
export function callBackListeners(): boolean {
  return [...subscriptions].reverse().some(({ listener }) => listener());
}
