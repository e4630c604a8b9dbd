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
      for (const { listener } of [...subscriptions]) ignoreFailure(() => listener(...args));
    },
    isEmpty: () => subscriptions.size === 0,
  };
}

/** For a call whose failure must not reach the caller, and which nobody could do anything about. */
export function ignoreFailure(call: () => unknown): void {
  try {
    call();
  } catch {}
}
