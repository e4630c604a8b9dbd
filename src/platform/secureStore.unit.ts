import { setTimeout as wait } from "node:timers/promises";
import type { SecureStore } from "./secureStore.types";

/** Lets a test remove the secure storage, slow it down, or make it fail. */
type UnitSecrets = {
  values: Map<string, string>;
  available: boolean;
  setMs: number;
  deleteMs: number;
  maxLength: number;
  /** How many of the next reads and writes fail. */
  failures: number;
};

// Kept on the global object: a simulated restart loads all modules again, and the values must
// survive it.
const shared = globalThis as { unitSecrets?: UnitSecrets };
shared.unitSecrets ??= {
  values: new Map(),
  available: true,
  setMs: 0,
  deleteMs: 0,
  maxLength: Number.POSITIVE_INFINITY,
  failures: 0,
};
export const unitSecrets = shared.unitSecrets;

function failIfScripted(): void {
  if (unitSecrets.failures === 0) return;
  unitSecrets.failures -= 1;
  throw new Error("the keystore fails");
}

export const secureStore: SecureStore = {
  isAvailable: async () => unitSecrets.available,
  get: async (key) => {
    failIfScripted();
    return unitSecrets.values.get(key) ?? null;
  },
  set: async (key, text) => {
    failIfScripted();
    if (unitSecrets.setMs) await wait(unitSecrets.setMs);
    if (text.length > unitSecrets.maxLength) throw new Error("the text is too long");
    unitSecrets.values.set(key, text);
  },
  delete: async (key) => {
    if (unitSecrets.deleteMs) await wait(unitSecrets.deleteMs);
    unitSecrets.values.delete(key);
  },
};
