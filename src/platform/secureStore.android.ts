import { deleteItemAsync, getItemAsync, isAvailableAsync, setItemAsync } from "expo-secure-store";
import type { SecureStore } from "./secureStore.types";

export const secureStore: SecureStore = {
  isAvailable: isAvailableAsync,
  get: getItemAsync,
  set: setItemAsync,
  delete: deleteItemAsync,
};
