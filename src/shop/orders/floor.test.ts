import { openShop } from "../../../tests/unit/shop";
import { exec, queryFirst, run } from "../../base/db/database";
import { readTimers } from "../tables/tableTimers";
import { loadFloor } from "./floor";
import { freeTable } from "./freeTable";
import { storeBill } from "./savedBills";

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

test("a table has what is still owed of its orders, each of them once", async () => {
  await save("N1", "A3");
  await sell("N1", "A3 ", "open", 40_500, 10_000);
  await save("N2", "A2");
  await save("N3", "A2");
  await sell("N3", "A2", "paid", 40_000);
  await sell("N4", "A2", null, 60_000, 10_000);
  await sell("N5", "A10", "open", 0);
  expect(await loadFloor()).toMatchObject([
    { no: "A2", number: "A-02", state: "terisi", total: 92_000, orders: [{}, {}] },
    { no: "A3", total: 30_500, orders: [{ salesNum: "N1", isSale: true, bill: { items } }] },
    { no: "A10", state: "kosong", total: 0, seatedMin: null },
  ]);
});

test("a table is free when its last order has gone, and its guests' time ends", async () => {
  await save("N1", "A3");
  await save("N2", "A3");
  jest.advanceTimersByTime(75 * 60_000);
  expect((await loadFloor())[1]).toMatchObject({ no: "A3", seatedMin: 75 });
  const read = () => queryFirst("SELECT status FROM ms_table WHERE id = '3'");
  await freeTable("A3");
  expect(await read()).toEqual({ status: "terisi" });
  await exec("DELETE FROM tr_draftorder");
  await freeTable("A3");
  expect(await read()).toEqual({ status: "kosong" });
  expect(await readTimers()).toEqual([]);
});
