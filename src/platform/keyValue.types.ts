/**
 * Stores texts by key. They survive a restart of the app. Any call may reject: `base/store.ts`
 * handles that.
 */
export type KeyValue = {
  getItem: (key: string) => Promise<string | null>;
  setItem: (key: string, text: string) => Promise<void>;
  removeItem: (key: string) => Promise<void>;
};
