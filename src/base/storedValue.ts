import { getItem, removeItem, setItem } from "./store";

export type StoredValue<T> = {
  /** The value in memory. The first call starts the read of the stored one. */
  get: () => T;
  /** Changes the value at once, and stores it in the background. Resolves when that is done. */
  set: (value: T) => Promise<void>;
  /** Back to the start value, and out of the store. */
  clear: () => void;
  /** Resolves when the stored value is in force. As long as there is none, each call looks again. */
  load: () => Promise<void>;
};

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
}): StoredValue<T> {
  const { key, initial, parse, format, onLoaded } = options;
  let value = initial;
  let changed = false;
  let loading: Promise<void> | undefined;
  let found = true;

  async function read(): Promise<void> {
    const text = await getItem(key);
    found = text !== null;
    if (text === null || changed) return;
    const stored = parse(text, value);
    if (stored === undefined) return;
    value = stored;
    onLoaded?.(value, text);
  }

  return {
    load: () => {
      if (!loading || !(found || changed)) loading = read();
      return loading;
    },
    get: () => {
      loading ??= read();
      return value;
    },
    set: (next) => {
      changed = true;
      value = next;
      return setItem(key, format(next));
    },
    clear: () => {
      changed = true;
      value = initial;
      void removeItem(key);
    },
  };
}
