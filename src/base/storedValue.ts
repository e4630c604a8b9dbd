import { readItem, removeItem, setItem } from "./store";

type StoredValue<T> = {
  /** The value in memory. The first call starts the read of the stored one. */
  get: () => T;
  /** Changes the value at once, and stores it in the background. Resolves when that is done. */
  set: (value: T) => Promise<void>;
  /**
   * As `set`, for a change that builds on what is there. While the stored value isn't known, nothing is
   * written over it: the change is made to it as soon as it can be read.
   */
  update: (change: (value: T) => T) => Promise<void>;
  /** Back to the start value, and out of the store. */
  clear: () => void;
  /**
   * Resolves when the stored value is in force. As long as there is none, or it couldn't be read, each
   * call looks again.
   */
  load: () => Promise<void>;
};

/** Where a stored value lies. Only `read` may reject, when nobody can tell what is there. */
export type StoredPlace = {
  /** `hasNews` tells whether the value was changed before it could be read, and waits to be stored. */
  read: (key: string, hasNews: () => boolean) => Promise<string | null>;
  write: (key: string, text: string) => Promise<void>;
  remove: (key: string) => Promise<void>;
};

const store: StoredPlace = { read: readItem, write: setItem, remove: removeItem };

/**
 * A value in memory that outlives the app. The read starts with whoever asks first. A
 * `set` or `clear` that happens during the read wins over what the read finds.
 */
export function createStoredValue<T>(options: {
  key: string;
  initial: T;
  /** The value that a stored text stands for, given the one in memory; undefined ignores it. */
  parse: (text: string, current: T) => T | undefined;
  format: (value: T) => string;
  /** Called when the read has put a stored value in force, with the text that it was read from. */
  onLoaded?: (value: T, text: string) => void;
  /** The device's store when absent. */
  place?: StoredPlace;
}): StoredValue<T> {
  const { key, initial, parse, format, onLoaded, place = store } = options;
  let value = initial;
  /** Whether the value in memory is the one that counts: it was read, or has replaced what is stored. */
  let isKnown = false;
  let isReplaced = false;
  let loading: Promise<void> | undefined;
  let found = true;
  let early: ((value: T) => T)[] = [];

  const hasNews = () => value !== initial && format(value) !== format(initial);

  async function read(): Promise<void> {
    let text: string | null;
    try {
      text = await place.read(key, hasNews);
    } catch {
      loading = undefined;
      return;
    }
    found = text !== null;
    isKnown = true;
    if (isReplaced) return;
    const stored = text === null ? undefined : parse(text, value);
    const changes = early;
    early = [];
    if (changes.length > 0) {
      value = changes.reduce((before, change) => change(before), stored ?? initial);
      await place.write(key, format(value));
    } else if (stored !== undefined) value = stored;
    if (stored !== undefined && text !== null) onLoaded?.(value, text);
  }

  function replace(next: T): void {
    isReplaced = true;
    isKnown = true;
    early = [];
    value = next;
  }

  const load = () => {
    if (!loading || !(found || isReplaced)) loading = read();
    return loading;
  };

  return {
    load,
    get: () => {
      loading ??= read();
      return value;
    },
    set: (next) => {
      replace(next);
      return place.write(key, format(next));
    },
    update: (change) => {
      value = change(value);
      if (isKnown) {
        isReplaced = true;
        return place.write(key, format(value));
      }
      early.push(change);
      loading ??= read();
      return loading;
    },
    clear: () => {
      replace(initial);
      void place.remove(key);
    },
  };
}
