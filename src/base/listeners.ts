import { ignoreFailure } from "./failures";
export type Unsubscribe = () => void;

type Listeners<Args extends unknown[]> = {
  subscribe: (listener: (...args: Args) => void) => Unsubscribe;
  notify: (...args: Args) => void;
  isEmpty: () => boolean;
};

/** Listeners are called in the order they came. One that fails does not stop the others. */
export function createListeners<Args extends unknown[] = []>(): Listeners<Args> {
  // An object for each subscription, so that one function may listen twice.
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

/** Its failure is not the caller's. */
export function callListener<Args extends unknown[]>(
  listener: (...args: Args) => void,
  ...args: Args
): void {
  ignoreFailure("tell a listener", () => listener(...args));
}
