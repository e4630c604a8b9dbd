import { createStore, del, get, set } from "idb-keyval";
import type { KeyValue } from "./keyValue.types";

// Uses IndexedDB, because the browser's SQLite takes seconds for a value of some megabytes.
const store = createStore("tamboru", "values");

export const keyValue: KeyValue = {
  getItem: async (key) => (await get<string>(key, store)) ?? null,
  setItem: (key, text) => set(key, text, store),
  removeItem: (key) => del(key, store),
};
