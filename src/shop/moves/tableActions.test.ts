import { openShop } from "../../../tests/unit/shop";
import { listOutbox } from "../../backend/outbox/outbox";
import { exec, query, run } from "../../base/db/database";
import { createEmptyBill } from "../orders/bill";
import { createOpenBillStore } from "../orders/createOpenBillStore";
import { loadFloor } from "../orders/floor";
import { toTableOrderParams } from "../orders/loadBill";
import { setOpenBill } from "../orders/openBill";
import { listSavedBills } from "../orders/savedBills";
import { deleteSavedBill, storeBill } from "../orders/storeBill";
import { listTableOrders } from "../orders/tableOrders";
import { cashToReturnText, loadCollected, storeCollected } from "../payment/collected";
import type { CartLine } from "../sales/cartLine";
import { addTable } from "../tables/editTables";
import { listTables } from "../tables/tableRows";
import { deleteEmptyTable, freeEmptyTable, mergeTables } from "./tableActions";

const table = { id: "7", number: "A1" };
const listOps = () => listOutbox().map(({ payload }) => payload.op);

beforeEach(async () => {
  await openShop();
  await exec("INSERT INTO ms_table (id, tableNo, capacity, status) VALUES ('7', 'A1', 2, 'isi')");
});

test("a table with an unpaid order can't be freed or deleted", async () => {
  const items = [{ id: "m1", name: "Kopi", basePrice: 15_000, qty: 1 }];
  const ordered = [
    () =>
      run("INSERT INTO tr_saleshead (salesNum, tableNo, grandTotal) VALUES ('N1', 'A1 ', 50000)"),
    () => storeBill({ title: "A1", mode: "DINE IN", items, salesNum: "N2", table: "A1" }),
  ];
  for (const order of ordered) {
    await order();
    const before = listOps();
    expect([await freeEmptyTable(table, () => {}), await deleteEmptyTable(table)]).toEqual([
      false,
      false,
    ]);
    expect(listOps()).toEqual(before);
    await exec("DELETE FROM tr_saleshead; DELETE FROM tr_draftorder");
  }
  expect(await freeEmptyTable(table, () => {})).toBe(true);
  expect(await listTables()).toMatchObject([{ id: "7", status: "kosong" }]);
  expect(await deleteEmptyTable(table)).toBe(true);
  expect(await listTables()).toEqual([]);
  expect(listOps().slice(-2)).toEqual(["table-clear", "table-delete"]);
});

test("a table can be freed even if its orders can't be read", async () => {
  await exec("ALTER TABLE tr_draftorder RENAME TO away");
  try {
    expect(await freeEmptyTable(table, () => {})).toBe(true);
    await expect(deleteEmptyTable(table)).rejects.toThrow();
  } finally {
    await exec("ALTER TABLE away RENAME TO tr_draftorder");
  }
});

test("a new table is stored, and its row is queued for the backend", async () => {
  await addTable({ number: "A5", section: "Dalam", seats: 4 });
  const [, added] = await listTables();
  expect(added).toMatchObject({ number: "A5", section: "Dalam", seats: 4, status: "kosong" });
  expect(await query("SELECT orderID, op FROM tr_kvoprocessqueue")).toEqual([
    { orderID: added?.id, op: "insert" },
  ]);
});

test("when tables are merged, the orders of one move to the other", async () => {
  await exec("INSERT INTO ms_table (id, tableNo, status) VALUES ('8', 'B-02', 'isi')");
  const items = [{ id: "m1", name: "Kopi", basePrice: 15_000, qty: 1 }];
  await storeBill({ title: "A1", mode: "DINE IN", items, salesNum: "N1", table: "A1" });
  await run("INSERT INTO tr_saleshead (salesNum, tableNo, grandTotal) VALUES ('N2', 'A1', 50000)");
  await mergeTables({ ...table, total: 65_000 }, { id: "8", number: "B-02" });
  expect(await loadFloor()).toMatchObject([
    { no: "A1", state: "gabung", total: 0, seatedMin: 0 },
    { no: "B2", state: "gabung", total: 65_800 },
  ]);
  const merged = { op: "merge-table", from: "A1", to: "B-02", total: 65_000 };
  expect(listOutbox().map(({ payload }) => payload)).toContainEqual(
    expect.objectContaining(merged),
  );
});

test("merged tables have one bill, and an order with a voucher stays separate", async () => {
  await exec("INSERT INTO ms_table (id, tableNo, status) VALUES ('8', 'B2', 'isi')");
  const coffee = { id: "m1", name: "Kopi", basePrice: 15_000, qty: 1 };
  const tea = { id: "m2", name: "Teh", basePrice: 10_000, qty: 2 };
  const save = (salesNum: string, table: string, more = {}) =>
    storeBill({ title: "", mode: "DINE IN", items: [coffee], salesNum, table, ...more });
  await save("N1", "B2", { items: [coffee, tea] });
  await save("N2", "A1");
  await save("N3", "A1", { voucher: { code: "TEN", amount: 5_000 } });
  const tenders = [{ id: "a", label: "Cash", method: "cash", amount: 5000 }];
  for (const salesNum of ["N1", "N2"]) {
    await storeCollected(salesNum, { voucher: null, tipChoice: "none", tipText: "", tenders });
  }
  await mergeTables({ ...table, total: 25_000 }, { id: "8", number: "B2" });
  expect(cashToReturnText(await loadCollected("N1"))).toContain("10.000");

  const [here, there] = await loadFloor();
  expect(here?.orders).toEqual(there?.orders);
  expect(there?.orders).toMatchObject([
    { salesNum: "N3", table: "B2", bill: { voucher: { code: "TEN" } } },
    { salesNum: "N1", table: "B2", bill: { items: [{ name: "Kopi", qty: 2 }, { name: "Teh" }] } },
  ]);
  expect(toTableOrderParams("A1", here?.orders[0]?.bill ?? null)).toMatchObject({
    salesNum: "N3",
    table: "B2",
  });
  for (const bill of await listSavedBills()) await deleteSavedBill(bill);
  expect(await loadFloor()).toMatchObject([{ state: "kosong" }, { state: "kosong" }]);
});

const coffee: CartLine = { id: "m1", name: "Kopi", basePrice: 15_000, qty: 1 };
const tea: CartLine = { id: "m2", name: "Teh", basePrice: 10_000, qty: 1 };

test.each([
  { salesNum: "N2", from: "A1", lines: [coffee], merged: ["N1: 1 Teh, 2 Kopi"] },
  { salesNum: "N1", from: "B2", lines: [coffee], merged: ["N1: 2 Kopi, 1 Teh"] },
  // Without a dish on the screen, the saved order stays separate.
  { salesNum: "N2", from: "A1", lines: [], merged: ["N2: 1 Teh, 1 Kopi", "N1: 1 Teh, 1 Kopi"] },
])(
  "when tables are merged, dishes that the cashier has removed from $salesNum don't come back",
  async (each) => {
    const { salesNum, from, lines, merged } = each;
    await exec("INSERT INTO ms_table (id, tableNo, status) VALUES ('8', 'B2', 'isi')");
    const order = { title: "", mode: "DINE IN", items: [tea, coffee] };
    await storeBill({ ...order, salesNum: "N1", table: "B2" });
    await storeBill({ ...order, salesNum: "N2", table: "A1" });
    const bill = { ...createEmptyBill({ modes: [] }), lines, salesNum, table: from };
    const close = setOpenBill(createOpenBillStore(bill));
    await mergeTables({ ...table, total: 50_000 }, { id: "8", number: "B2" });
    const orders = (await listTableOrders()).map(({ bill, ...order }) => {
      const dishes = bill?.items.map(({ name, qty }) => `${qty} ${name}`).join(", ");
      return `${order.salesNum}: ${dishes}`;
    });
    expect(orders).toEqual(merged);
    close();
  },
);
