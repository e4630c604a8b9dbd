import { damageTable } from "../../../tests/unit/damage";

test("damage to the database stops the till if it can't store its own orders, but not if it can't store pulled data", async () => {
  const { initDb, exec } =
    require("../../base/db/database") as typeof import("../../base/db/database");
  await initDb();
  await exec("INSERT INTO ms_member (id, memberName) VALUES ('MC101', 'Sari')");
  const { persistTopup } =
    require("../../shop/members/topUp") as typeof import("../../shop/members/topUp");
  await persistTopup({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  for (const table of ["ms_member", "ms_table"]) await damageTable(table);

  // The pages of the file are read again only after a restart of the app.
  jest.resetModules();
  const {
    onDatabaseDamaged,
  }: typeof import("../../base/db/database") = require("../../base/db/database");
  const device: typeof import("../../../tests/unit/device") = require("../../../tests/unit/device");
  const { pullMaster }: typeof import("./pullMaster") = require("./pullMaster");
  const { pushAll }: typeof import("../push/push") = require("../push/push");
  const members: typeof import("../../shop/members/searchMembers") = require("../../shop/members/searchMembers");
  const {
    storeBill,
  }: typeof import("../../shop/orders/storeBill") = require("../../shop/orders/storeBill");
  const backend = await device.connectDevice();
  device.bindDevice(backend);
  device.signIn(backend);
  const alarm = jest.fn();
  onDatabaseDamaged(alarm);

  await expect(pullMaster(["member"])).rejects.toThrow(/malformed/);
  await expect(pullMaster(["table"])).rejects.toThrow(/malformed/);
  expect((await pushAll()).sent).toBeGreaterThan(0);
  expect(await members.mergeServerCustomers("a", new Map())).not.toEqual([]);
  expect(alarm).not.toHaveBeenCalled();

  const items = [{ id: "m1", name: "Kopi", basePrice: 20_000, qty: 1 }];
  await expect(storeBill({ title: "Ani", mode: "TAKE AWAY", items })).rejects.toThrow(/malformed/);
  expect(alarm).toHaveBeenCalled();
  await backend.close();
});
