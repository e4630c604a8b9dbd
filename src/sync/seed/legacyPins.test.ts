/*
 * Checks the move of plain PINs from the user table to the PIN store, with one user whose stored
 * PIN can't be read at first. The first run must leave that user alone and the second must finish
 * the work.
 */
import { exec, initDb, query } from "../../base/db/database";
import { secureStore } from "../../platform/secureStore";
import { unitSecrets } from "../../platform/secureStore.unit";
import { verifyPinHash } from "../../session/pinHash";
import { loadPinRecord, savePinHash } from "../../staff/pins/pinRecords";
import { migrateLegacyPinColumns } from "./legacyPins";
import { loadSeedMarks } from "./seedMarks";

const listUsersWithPin = () =>
  query("SELECT id FROM ms_posuser WHERE pinHash IS NOT NULL OR password IS NOT NULL");

test("a PIN is removed from the user table once its hash is stored elsewhere", async () => {
  jest.spyOn(console, "warn").mockImplementation();
  await initDb();
  await savePinHash("has-one", "1111");
  // `pinHash` wins over `password`, but an empty one gives way to it. "has-one" already has the
  // stored PIN 1111, which must survive 5555.
  await exec(`
    INSERT INTO ms_posuser (id, pinHash, password) VALUES
      ('pin', '2222', 'x'), ('password', NULL, '3333'), ('empty-pin', '', '4444'),
      ('nothing', '', NULL), ('has-one', '5555', NULL), ('unreadable', '6666', NULL)`);
  // Keeps the real function, as the mock would otherwise call itself.
  const { get } = secureStore;
  const reading = jest.spyOn(secureStore, "get").mockImplementation(async (key) => {
    if (key.endsWith("unreadable")) throw new Error("busy");
    return get(key);
  });
  await migrateLegacyPinColumns();
  expect(await listUsersWithPin()).toEqual([{ id: "unreadable" }]);
  // One failure is enough to withhold the mark.
  expect((await loadSeedMarks()).pins).toBeUndefined();

  reading.mockRestore();
  await migrateLegacyPinColumns();
  expect(await listUsersWithPin()).toEqual([]);
  expect((await loadSeedMarks()).pins).toBe("1");
  for (const [userId, pin] of Object.entries({
    pin: "2222",
    password: "3333",
    "empty-pin": "4444",
    "has-one": "1111",
    unreadable: "6666",
  })) {
    // The user id is compared too, so that a failure names the user.
    expect([userId, verifyPinHash(pin, await loadPinRecord(userId))]).toEqual([userId, true]);
  }
  expect(unitSecrets.values.has("tamboru.pin.nothing")).toBe(false);
});
