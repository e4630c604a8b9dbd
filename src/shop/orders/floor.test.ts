import { openShop } from "../../../tests/unit/shop";
import { listOutbox } from "../../backend/outbox/outbox";
import { exec, queryFirst, run } from "../../base/db/database";
import { loadTablesOnHold, toggleHold } from "../tables/tablesOnHold";
import { readTimers } from "../tables/tableTimers";
import { loadFloor } from "./floor";
import { storeBill } from "./storeBill";
import { freeTablesWithoutOrders } from "./tableUse";

const items = [{ id: "m1", name: "Kopi", basePrice: 20_000, qty: 2 }];
const save = (salesNum: string, table: string) =>
  storeBill({ title: table, mode: "DINE IN", items, salesNum, table });

beforeEach(async () => {
  await openShop();
  await exec(`INSERT INTO ms_table (id, tableNo, capacity, status) VALUES
    ('10', 'A10', 2, 'kosong'), ('2', 'A-02', 4, 'RESERVED'), ('3', 'A3', 4, 'kosong')`);
});

const sell = (salesNum: string, table: string, status: string | null, total: number, paid = 0) =>
  run(
    `INSERT INTO tr_saleshead (salesNum, client_id, tableNo, status, subtotal, grandTotal, paidAmount)
     VALUES (?1, ?1, ?2, ?3, 40000, ?4, ?5)`,
    [salesNum, table, status, total, paid],
  );

test("a table shows the amount due for its orders, and counts each order once", async () => {
  await save("N1", "A3");
  await sell("N1", "A3 ", "open", 40_500, 10_000);
  await save("N2", "A2");
  await save("N3", "A2");
  await sell("N3", "A2", "paid", 40_000);
  await sell("N4", "A2", null, 60_000, 10_000);
  await sell("N5", "A10", "open", 0);
  // This till belonged to another branch before.
  await sell("N6", "A10", "open", 70_000);
  await run("UPDATE tr_saleshead SET branchId = 'B002' WHERE salesNum = 'N6'");
  expect(await loadFloor()).toMatchObject([
    { no: "A2", number: "A-02", state: "terisi", total: 92_000, orders: [{}, {}] },
    { no: "A3", total: 30_500, orders: [{ salesNum: "N1", isSale: true, bill: { items } }] },
    { no: "A10", state: "kosong", total: 0, seatedMin: null },
  ]);
});

test("VIP1 is another name for C1, unless the merchant has both", async () => {
  await exec("DELETE FROM ms_table; INSERT INTO ms_table (id, tableNo) VALUES ('1', 'VIP-1')");
  await save("N1", "C1");
  expect(await loadFloor()).toMatchObject([{ no: "C1", total: 42_000 }]);
  await exec("INSERT INTO ms_table (id, tableNo) VALUES ('4', 'C1'); DELETE FROM tr_draftorder");
  await save("N2", "VIP-1");
  jest.advanceTimersByTime(5 * 60_000);
  expect(await loadFloor()).toMatchObject([
    { no: "C1", state: "kosong", orders: [], seatedMin: null },
    { no: "VIP1", state: "terisi", orders: [{ salesNum: "N2" }], seatedMin: 5 },
  ]);
});

test("11 is another name for table 1-1, unless the merchant has both", async () => {
  await exec("DELETE FROM ms_table; INSERT INTO ms_table (id, tableNo) VALUES ('1', '1-1')");
  await save("N1", "11");
  expect(await loadFloor()).toMatchObject([{ no: "1-1", state: "terisi" }]);
  await exec("INSERT INTO ms_table (id, tableNo) VALUES ('4', '11')");
  await save("N2", "1-1");
  expect(await loadFloor()).toMatchObject([
    { no: "1-1", state: "terisi", orders: [{ salesNum: "N2" }] },
    { no: "11", state: "terisi", orders: [{ salesNum: "N1" }] },
  ]);
});

test("when a table has no order any more, it is free and its timer ends", async () => {
  await save("N1", "A3");
  await save("N2", "A3");
  jest.advanceTimersByTime(75 * 60_000);
  expect((await loadFloor())[1]).toMatchObject({ no: "A3", seatedMin: 75 });
  await toggleHold({ id: "3", number: "A3" });
  const read = () => queryFirst("SELECT status FROM ms_table WHERE id = '3'");
  await freeTablesWithoutOrders(["A3"]);
  expect(await read()).toEqual({ status: "terisi" });
  expect([...(await loadTablesOnHold())]).toEqual(["3"]);
  await exec("DELETE FROM tr_draftorder");
  await freeTablesWithoutOrders(["A3"]);
  expect(await read()).toEqual({ status: "kosong" });
  expect(await readTimers()).toEqual([]);
  expect([...(await loadTablesOnHold())]).toEqual([]);
});

test("an order with only voided dishes doesn't occupy its table", async () => {
  const voided = items.map((item) => ({ ...item, voided: true }));
  const order = { title: "A3", mode: "DINE IN", salesNum: "N1", table: "A3" };
  const state = async () => (await loadFloor())[1]?.state;
  await storeBill({ ...order, items: voided });
  expect(await state()).toBe("kosong");
  await storeBill({ ...order, items });
  expect(await state()).toBe("terisi");
  await storeBill({ ...order, items: voided });
  expect(await state()).toBe("kosong");
});

test.each([
  ["is only saved", null, []],
  ["is partly paid", "A3", ["A10"]],
  // The share was paid before a table was chosen.
  ["is partly paid and had no table", "", ["A10"]],
])("when an order that %s gets another table, its timer moves too", async (_, soldAt, sent) => {
  await save("N1", "A3");
  jest.advanceTimersByTime(75 * 60_000);
  if (soldAt !== null) await sell("N1", soldAt, "open", 42_000, 2_000);
  await run("UPDATE tr_saleshead SET onlineOrderId = '57'");
  await save("N1", "A10");
  expect(await loadFloor()).toMatchObject([
    {},
    { no: "A3", state: "kosong", orders: [] },
    { no: "A10", state: "terisi", orders: [{ salesNum: "N1" }], seatedMin: 75 },
  ]);
  const moves = listOutbox().filter(({ payload }) => payload.op === "move-table-kr");
  expect(moves.map(({ payload }) => payload.to)).toEqual(sent);
});
