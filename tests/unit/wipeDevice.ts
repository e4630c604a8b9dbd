import { unitStore } from "../../src/platform/keyValue.unit";
import { unitSecrets } from "../../src/platform/secureStore.unit";

/** Deletes all that the device has stored. The next start of the app is then its first one. */
export function wipeDevice(): void {
  unitStore.values.clear();
  unitSecrets.values.clear();
  // The next start creates a new folder for the database files.
  (globalThis as { unitDatabases?: unknown }).unitDatabases = undefined;
}
