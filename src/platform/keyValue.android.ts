import Storage from "expo-sqlite/kv-store";
import type { KeyValue } from "./keyValue.types";

// SQLite, since the common asynchronous store refuses rows above 2 MB.
export const keyValue: KeyValue = {
  getItem: (key) => Storage.getItemAsync(key),
  setItem: (key, text) => Storage.setItemAsync(key, text),
  removeItem: async (key) => {
    await Storage.removeItemAsync(key);
  },
};
