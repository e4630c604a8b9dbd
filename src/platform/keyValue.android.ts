import Storage from "expo-sqlite/kv-store";
import type { KeyValue } from "./keyValue.types";

// Uses SQLite, because the usual store of React Native apps refuses values above 2 MB.
export const keyValue: KeyValue = {
  getItem: (key) => runInOrder(key, () => Storage.getItemAsync(key)),
  setItem: (key, text) => runInOrder(key, () => Storage.setItemAsync(key, text)),
  removeItem: async (key) => {
    await runInOrder(key, () => Storage.removeItemAsync(key));
  },
};

const lastCalls = new Map<string, Promise<unknown>>();

/**
 * Runs the calls for one key one after the other. The store works on several threads, so a session
 * could otherwise be written again after the sign-out that has removed it.
 */
function runInOrder<T>(key: string, call: () => Promise<T>): Promise<T> {
  const nextCall = (lastCalls.get(key) ?? Promise.resolve()).then(call, call);
  lastCalls.set(key, nextCall);
  return nextCall;
}
