import { getItemOrReject, removeItem, setItem } from "./store";

type StoredValue<T> = {
  /**
   * Returns the value in memory. Starts reading the stored value if it hasn't been read yet, but
   * doesn't wait for it.
   */
  get: () => T;
  /**
   * Replaces the value in memory immediately, then stores it. Resolves when the store has answered,
   * even if it has refused the value.
   */
  set: (value: T) => Promise<void>;
  /**
   * Changes the value depending on the current one, and stores it. If the stored value isn't read
   * yet, it isn't overwritten: the change is applied to it once it has been read.
   */
  update: (change: (value: T) => T) => Promise<void>;
  /** Resets the value to `initial`, and deletes the stored one. */
  clear: () => void;
  /**
   * Reads the stored value. Resolves when that has ended, even if it has failed. Later calls read
   * again only if there was no stored value, or if reading it failed.
   */
  load: () => Promise<void>;
};

/** Where a value is stored. Only `read` may reject, if the stored value can't be read. */
export type ValueStorage = {
  /**
   * `hasUnstoredChange` returns whether the value was changed before it was read, so that the
   * change must still be stored.
   */
  read: (key: string, hasUnstoredChange: () => boolean) => Promise<string | null>;
  write: (key: string, text: string) => Promise<void>;
  remove: (key: string) => Promise<void>;
};

const deviceStorage: ValueStorage = { read: getItemOrReject, write: setItem, remove: removeItem };

/**
 * Creates a value that is kept in memory and stored on the device. The stored value is read when
 * the value is first used. If `set` or `clear` is called before that read has ended, the stored
 * value is ignored.
 */
export function createStoredValue<T>(options: {
  key: string;
  initial: T;
  /**
   * Converts a stored text to a value. `current`: the value in memory. Returns undefined if the
   * text should be ignored.
   */
  parse: (text: string, current: T) => T | undefined;
  format: (value: T) => string;
  /** Called when a stored value has been read and is now in use, with its text. */
  onLoaded?: (value: T, text: string) => void;
  /** Where the value is stored. By default, this is the device's store. */
  storage?: ValueStorage;
}): StoredValue<T> {
  const { key, initial, parse, format, onLoaded, storage = deviceStorage } = options;
  let value = initial;
  /** Whether the value in memory is current: the stored one was read, or was replaced. */
  let isCurrent = false;
  let isReplaced = false;
  let loading: Promise<void> | undefined;
  let hasStoredValue = true;
  let earlyChanges: ((value: T) => T)[] = [];

  const hasUnstoredChange = () => value !== initial && format(value) !== format(initial);

  async function read(): Promise<void> {
    let text: string | null;
    try {
      text = await storage.read(key, hasUnstoredChange);
    } catch {
      loading = undefined;
      return;
    }
    hasStoredValue = text !== null;
    isCurrent = true;
    if (isReplaced) return;
    const stored = text === null ? undefined : parse(text, value);
    const changes = earlyChanges;
    earlyChanges = [];
    if (changes.length > 0) {
      value = changes.reduce((before, change) => change(before), stored ?? initial);
      await storage.write(key, format(value));
    } else if (stored !== undefined) value = stored;
    if (stored !== undefined && text !== null) onLoaded?.(value, text);
  }

  function replace(next: T): void {
    isReplaced = true;
    isCurrent = true;
    earlyChanges = [];
    value = next;
  }

  const load = () => {
    if (!loading || !(hasStoredValue || isReplaced)) loading = read();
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
      return storage.write(key, format(next));
    },
    update: (change) => {
      value = change(value);
      if (isCurrent) {
        isReplaced = true;
        return storage.write(key, format(value));
      }
      earlyChanges.push(change);
      loading ??= read();
      return loading;
    },
    clear: () => {
      replace(initial);
      void storage.remove(key);
    },
  };
}
