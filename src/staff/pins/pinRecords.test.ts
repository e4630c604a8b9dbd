/*
 * Checks in which of two places a PIN record ends up, and which one counts when it is read. The
 * tests make the secure storage refuse, fail or respond slowly, then try PINs against what is
 * stored. Most steps load the module anew, so that a result comes from the storages and not from
 * what a module remembers.
 */
import { unitStore } from "../../platform/keyValue.unit";
import { unitSecrets } from "../../platform/secureStore.unit";
import { verifyPinHash } from "../../session/pinHash";

/** Loads the module anew, as after a start of the app. */
function restartModule(): typeof import("./pinRecords") {
  jest.resetModules();
  return require("./pinRecords");
}

// The tests change these limits on a shared object, so each must start with a secure storage that
// works.
beforeEach(() => {
  unitStore.values.clear();
  unitSecrets.values.clear();
  Object.assign(unitSecrets, {
    available: true,
    setMs: 0,
    maxLength: Number.POSITIVE_INFINITY,
    failures: 0,
  });
});

const isPinAccepted = async (pin: string) =>
  verifyPinHash(pin, await restartModule().loadPinRecord("u1"));

test("a PIN that the secure storage refuses still replaces the old one, and the next PIN is in secure storage again", async () => {
  await restartModule().savePinHash("u1", "1111");
  expect(unitStore.values.size).toBe(0);

  // The record's JSON is longer than ten characters, so `saveSecret` fails and the record goes to
  // the store. `loadPinRecord` looks in the secure storage first, so 1111 must be gone from there
  // for 2222 to count.
  unitSecrets.maxLength = 10;
  await restartModule().savePinHash("u1", "2222");
  expect([await isPinAccepted("1111"), await isPinAccepted("2222")]).toEqual([false, true]);

  unitSecrets.maxLength = 2048;
  await restartModule().savePinHash("u1", "3333");
  // The PIN 2222 was in the normal store. It must not count again when the secure storage is empty.
  unitSecrets.values.clear();
  expect(await isPinAccepted("2222")).toBe(false);
});

test("removing a PIN also removes one that is still being saved", async () => {
  Object.assign(unitSecrets, { setMs: 20, maxLength: 10 });
  const { savePinHash, removePinHash, loadPinRecord } = restartModule();
  // Not awaited, so that the removal starts while the slow save is still running. The save is then
  // refused and falls back to the store, and the removal must still have the last word.
  const saving = savePinHash("u1", "1111");
  await removePinHash("u1");
  await saving;
  expect(await loadPinRecord("u1")).toBeNull();
});

test("if the record in the secure storage is damaged, the one in the store counts", async () => {
  unitSecrets.available = false;
  await restartModule().savePinHash("u1", "1111");
  // This text can't be parsed into a record, so it must count as missing and not hide the one in
  // the store.
  unitSecrets.values.set("tamboru.pin.u1", "{");
  expect(await isPinAccepted("1111")).toBe(true);
});

test("a PIN is written to the store only if the keystore fails twice, and still works then", async () => {
  unitSecrets.failures = 1;
  await restartModule().savePinHash("u1", "1111");
  expect(unitStore.values.size).toBe(0);
  unitSecrets.failures = Number.POSITIVE_INFINITY;
  const { savePinHash, readStoredPinRecord } = restartModule();
  await savePinHash("u1", "2222");
  expect(verifyPinHash("2222", await readStoredPinRecord("u1"))).toBe(true);
});

test("a PIN is found while it is being moved from the secure storage to the store", async () => {
  const { savePinHash, readStoredPinRecord } = restartModule();
  await savePinHash("u1", "1111");
  unitSecrets.maxLength = 10;
  const saving = savePinHash("u1", "2222");
  // In the middle of the move, the read must give neither null nor the old record of 1111.
  expect(verifyPinHash("2222", await readStoredPinRecord("u1"))).toBe(true);
  await saving;
});
