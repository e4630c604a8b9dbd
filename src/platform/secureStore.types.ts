/**
 * Stores small texts in the device's secure storage. Any call may reject, for example if the text
 * is too long or the key has unusual characters.
 */
export type SecureStore = {
  isAvailable: () => Promise<boolean>;
  get: (key: string) => Promise<string | null>;
  set: (key: string, text: string) => Promise<void>;
  delete: (key: string) => Promise<void>;
};
