import Storage from "expo-sqlite/kv-store";
import type { KeyValue } from "./keyValue.types";

// SQLite, since the common asynchronous store refuses rows above 2 MB.
export const keyValue: KeyValue = {
  getItem: (key) => inTurn(key, () => Storage.getItemAsync(key)),
  setItem: (key, text) => inTurn(key, () => Storage.setItemAsync(key, text)),
  removeItem: async (key) => {
    await inTurn(key, () => Storage.removeItemAsync(key));
  },
};

const turns = new Map<string, Promise<unknown>>();

/**
 * The store works on several threads, in any order. Calls for one key wait for each other, or a
 * session could be written again after the sign-out that removed it.
 */
function inTurn<T>(key: string, call: () => Promise<T>): Promise<T> {
  const turn = (turns.get(key) ?? Promise.resolve()).then(call, call);
  turns.set(key, turn);
  return turn;
}
