import type { OnSystemBack } from "./systemBack.types";

/** A `Set` keeps the order, and an object for each subscription lets one function listen twice. */
const subscriptions = new Set<{ listener: () => boolean }>();

export const listenToBack: OnSystemBack = (listener) => {
  const subscription = { listener };
  subscriptions.add(subscription);
  return () => {
    subscriptions.delete(subscription);
  };
};

/** Whether one of them used the press. */
export function tellBackListeners(): boolean {
  return [...subscriptions].reverse().some(({ listener }) => listener());
}
