import type { KeyValue } from "./keyValue.types";

/** Lets a test delay the store's answers, or make it fail. */
type UnitStore = {
  values: Map<string, string>;
  /** Every call waits for this before it reads or changes the values. */
  gate: Promise<void>;
  refuses: boolean;
};

// Kept on the global object: a simulated restart loads all modules again, and the values must
// survive it.
const shared = globalThis as { unitStore?: UnitStore };
shared.unitStore ??= { values: new Map(), gate: Promise.resolve(), refuses: false };
export const unitStore = shared.unitStore;

async function openStore(): Promise<Map<string, string>> {
  const { refuses } = unitStore;
  await unitStore.gate;
  if (refuses) throw new Error("the store refuses");
  return unitStore.values;
}

export const keyValue: KeyValue = {
  getItem: async (key) => (await openStore()).get(key) ?? null,
  setItem: async (key, text) => {
    (await openStore()).set(key, text);
  },
  removeItem: async (key) => {
    (await openStore()).delete(key);
  },
};
