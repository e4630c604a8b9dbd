import { setTimeout as wait } from "node:timers/promises";
import type { SecureStore } from "./secureStore.types";

/** What a test may do to the safe place: take it away, slow it down, or let it refuse. */
type UnitSecrets = {
  values: Map<string, string>;
  available: boolean;
  setMs: number;
  deleteMs: number;
  maxLength: number;
  /** How many reads and writes fail from now on. */
  failures: number;
};

// On the global object, so that the values survive a "restart", which loads all modules anew.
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

function failIfTold(): void {
  if (unitSecrets.failures === 0) return;
  unitSecrets.failures -= 1;
  throw new Error("the keystore fails");
}

export const secureStore: SecureStore = {
  isAvailable: async () => unitSecrets.available,
  get: async (key) => {
    failIfTold();
    return unitSecrets.values.get(key) ?? null;
  },
  set: async (key, text) => {
    failIfTold();
    if (unitSecrets.setMs) await wait(unitSecrets.setMs);
    if (text.length > unitSecrets.maxLength) throw new Error("the text is too long");
    unitSecrets.values.set(key, text);
  },
  delete: async (key) => {
    if (unitSecrets.deleteMs) await wait(unitSecrets.deleteMs);
    unitSecrets.values.delete(key);
  },
};
