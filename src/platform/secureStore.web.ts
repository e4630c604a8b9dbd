import type { SecureStore } from "./secureStore.types";

/** Browsers have no secure storage. */
export const secureStore: SecureStore = {
  isAvailable: async () => false,
  get: async () => null,
  set: async () => {
    throw new Error("no secure store");
  },
  delete: async () => {},
};
