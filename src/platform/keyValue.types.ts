/** Small texts that outlive the app. Any call may fail: the store above it decides what then. */
export type KeyValue = {
  getItem: (key: string) => Promise<string | null>;
  setItem: (key: string, text: string) => Promise<void>;
  removeItem: (key: string) => Promise<void>;
};
