/*
 * Runs the seeding against a real SQLite file and looks at the rows, PIN records and flags that it
 * leaves. Each call of `start` plays a restart: modules are loaded afresh and lose their state,
 * while the database file and the stored values remain. So the tests can change data between two
 * starts and see what the second one keeps or restores.
 */
import { unitStore } from "../../platform/keyValue.unit";
import { unitSecrets } from "../../platform/secureStore.unit";

/** A start of the app with what the device has kept. */
function start(demoPin = "") {
  // Must come before the `require` calls, which would otherwise return the modules of the previous
  // start, with their state.
  jest.resetModules();
  const { buildSettings }: typeof import("../../platform/buildSettings") =
    require("../../platform/buildSettings");
  // The seeding reads this same object when it runs, so the PIN has to be set before `seedIfEmpty`
  // is called.
  buildSettings.demoPin = demoPin;
  return {
    ...(require("./seedIfEmpty") as typeof import("./seedIfEmpty")),
    ...(require("./seedReady") as typeof import("./seedReady")),
    ...(require("../db/database") as typeof import("../db/database")),
    ...(require("../pins/attendancePin") as typeof import("../pins/attendancePin")),
  };
}

const usersOf = ({ query }: ReturnType<typeof start>) =>
  query("SELECT id, username, branchId, role FROM ms_posuser ORDER BY id");

test("a new device knows its owner and a cashier; what people change later stays", async () => {
  const first = start();
  // Taken before the seeding and awaited after it, to show that a caller who is already waiting
  // gets true.
  const ready = first.whenSeedReady();
  expect([await first.whenSeedReady(-1), first.isSeedReady()]).toEqual([false, false]);
  await first.seedIfEmpty();
  expect([await ready, first.isSeedReady()]).toEqual([true, true]);
  expect(await usersOf(first)).toEqual([
    { id: "u-admin", username: "admin", branchId: "B001", role: "Merchant Owner" },
    { id: "u-kasir", username: "kasir", branchId: "B001", role: "Merchant Staff" },
  ]);
  // Without a demo PIN, only the owner gets a PIN record.
  expect([...unitSecrets.values.keys()]).toEqual(["tamboru.pin.u-admin"]);
  expect(unitStore.values.get("tamboru.pin.mustChange.u-admin")).toBe("1");

  // The second start must keep the changed access rule, but give the owner the role back and add
  // the deleted cashier again.
  await first.exec(`
    UPDATE ms_posuseraccess SET flagAllow = 1 WHERE accessKey = 'order.void';
    UPDATE ms_posuser SET role = '' WHERE id = 'u-admin';
    DELETE FROM ms_posuser WHERE id = 'u-kasir'`);
  const adminPin = unitSecrets.values.get("tamboru.pin.u-admin");
  const second = start("1357");
  await second.seedIfEmpty();
  expect(await usersOf(second)).toMatchObject([{ role: "Merchant Owner" }, { username: "kasir" }]);
  expect(unitSecrets.values.get("tamboru.pin.u-admin")).toBe(adminPin);
  // The first start stored no PIN for the cashier, so the second one could still set it.
  expect(await second.verifyAttendancePin("1357")).toEqual({ ok: true, userId: "u-kasir" });
  // `order.void` isn't among the denied keys, because its row already existed and kept the 1 set
  // above.
  expect(
    await second.query("SELECT userId, accessKey FROM ms_posuseraccess WHERE flagAllow = 0"),
  ).toEqual(
    ["order.cancel", "sale.refund", "settings.edit"].map((accessKey) => ({
      userId: "Merchant Staff",
      accessKey,
    })),
  );
});

test("a start that can't write its first data doesn't keep the sign-in waiting", async () => {
  const { exec, initDb, seedIfEmpty, whenSeedReady } = start();
  await initDb();
  // Makes the first insert of the seeding fail. `seedIfEmpty` rejects, yet its `finally` still
  // marks the seed as done.
  await exec("DROP TABLE ms_coa");
  await expect(seedIfEmpty()).rejects.toThrow(/ms_coa/);
  expect(await whenSeedReady()).toBe(true);
});
