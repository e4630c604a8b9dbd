/** Small texts in the device's safe place. Any call may fail, also for a long text or an odd key. */
export type SecureStore = {
  isAvailable: () => Promise<boolean>;
  get: (key: string) => Promise<string | null>;
  set: (key: string, text: string) => Promise<void>;
  delete: (key: string) => Promise<void>;
};
