import { logIfItFails } from "./failures";
export type Unsubscribe = () => void;

type Listeners<Args extends unknown[]> = {
  subscribe: (listener: (...args: Args) => void) => Unsubscribe;
  notify: (...args: Args) => void;
  isEmpty: () => boolean;
};

/**
 * Creates a list of listeners. They are called in the order in which they were added. If one fails,
 * the others are still called.
 */
export function createListeners<Args extends unknown[] = []>(): Listeners<Args> {
  // Each subscription is a new object, so that the same function can be added twice.
  const subscriptions = new Set<{ listener: (...args: Args) => void }>();
  return {
    subscribe: (listener) => {
      const subscription = { listener };
      subscriptions.add(subscription);
      return () => {
        subscriptions.delete(subscription);
      };
    },
    notify: (...args) => {
      for (const { listener } of [...subscriptions]) callListener(listener, ...args);
    },
    isEmpty: () => subscriptions.size === 0,
  };
}

/** Calls a listener. If it fails, the caller gets no error. */
export function callListener<Args extends unknown[]>(
  listener: (...args: Args) => void,
  ...args: Args
): void {
  logIfItFails("call a listener", () => listener(...args));
}
