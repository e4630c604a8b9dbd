import type { KeyValue } from "./keyValue.types";

/** What a test may do to the store: hold its answers back, or let it refuse. */
type UnitStore = {
  values: Map<string, string>;
  /** Every call waits for this before it touches the values. */
  gate: Promise<void>;
  refuses: boolean;
};

// On the global object, so that the values survive a "restart", which loads all modules anew.
const shared = globalThis as { unitStore?: UnitStore };
shared.unitStore ??= { values: new Map(), gate: Promise.resolve(), refuses: false };
export const unitStore = shared.unitStore;

async function open(): Promise<Map<string, string>> {
  const { refuses } = unitStore;
  await unitStore.gate;
  if (refuses) throw new Error("the store refuses");
  return unitStore.values;
}

export const keyValue: KeyValue = {
  getItem: async (key) => (await open()).get(key) ?? null,
  setItem: async (key, text) => {
    (await open()).set(key, text);
  },
  removeItem: async (key) => {
    (await open()).delete(key);
  },
};
