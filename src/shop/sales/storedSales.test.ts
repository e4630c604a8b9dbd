import { exec, initDb, query } from "../../base/db/database";
import { backfillSaleClientIds, getSaleClientId, getSaleTip, saleHeadExists } from "./storedSales";
import { archiveVoidTrail } from "./voidTrail";

beforeAll(initDb);

test("a saved sale has its tip and client id, and a missing client id is added", async () => {
  await exec(`INSERT INTO tr_saleshead (salesNum, client_id, tip) VALUES
    ('S1', ' c1 ', 880.6), ('S2', '', -5), ('S3', NULL, 0), (' ', NULL, 0)`);
  expect([await saleHeadExists(" S1 "), await saleHeadExists(" ")]).toEqual([true, false]);
  expect([await getSaleTip("S1"), await getSaleTip("S2"), await getSaleTip("S9")]).toEqual([
    881, 0, 0,
  ]);
  expect(await backfillSaleClientIds()).toBe(1);
  expect([await getSaleClientId("S1"), await getSaleClientId("S2")]).toEqual(["c1", null]);
  expect(await getSaleClientId("S3")).toMatch(/^[0-9a-f-]{36}$/);
});

test("the amounts of a cancelled sale are stored once, with the latest values", async () => {
  await archiveVoidTrail({ salesNum: "S1", grandTotal: 1 });
  await archiveVoidTrail({
    salesNum: " S1 ",
    grandTotal: 10_000.5,
    tip: -5,
    reasonNote: "x".repeat(600),
    voidDate: "2026-12-22 10:00:00",
  });
  await archiveVoidTrail({ salesNum: " " });
  expect(await query("SELECT * FROM tr_voidtrail")).toMatchObject([
    {
      id: "void-S1",
      salesNum: "S1",
      branchId: null,
      grandTotal: 10_001,
      tip: 0,
      reasonNote: "x".repeat(500),
      voidDate: "2026-12-22 10:00:00",
      syncDate: null,
    },
  ]);
});
