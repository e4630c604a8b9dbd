import { unitStore } from "../../src/platform/keyValue.unit";
import { unitSecrets } from "../../src/platform/secureStore.unit";

/** Makes the next start of the app the first one on this device. */
export function wipeDevice(): void {
  unitStore.values.clear();
  unitSecrets.values.clear();
  // The next start makes itself a new place for its files.
  (globalThis as { unitDatabases?: unknown }).unitDatabases = undefined;
}
