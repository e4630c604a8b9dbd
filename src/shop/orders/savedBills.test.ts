import { openShop } from "../../../tests/unit/shop";
import { watchStatements } from "../../../tests/unit/statements";
import { listOutbox } from "../../backend/outbox/outbox";
import { exec, getDb, query, run } from "../../base/db/database";
import { setTerminal } from "../../session/binding";
import type { CartLine } from "../sales/cartLine";
import { type Bill, createEmptyBill, createLoadedBill } from "./bill";
import { toNewOrder } from "./billParams";
import { changeSavedBill, withItems } from "./changeBill";
import { createOpenBillStore } from "./createOpenBillStore";
import { toLoadParams } from "./loadBill";
import {
  canReplaceOpenBill,
  changeOpenBill,
  clearIfOpen,
  markBillSaved,
  markOpenBillPaying,
  setOpenBill,
} from "./openBill";
import { deleteSavedBillsWithNumber, draftToSaved, listSavedBills } from "./savedBills";
import { deleteSavedBill, storeBill } from "./storeBill";
import { listTableOrders } from "./tableOrders";
import { deletePaidBill } from "./tableUse";

beforeEach(async () => {
  await openShop();
  await exec("INSERT INTO ms_table (id, tableNo, status) VALUES ('3', ' A3 ', 'kosong')");
});
afterEach(() => watchStatements());

const coffee: CartLine = { id: "m1", name: "Kopi", basePrice: 15000, qty: 2 };
const tea: CartLine = { id: "m2", name: "Teh", basePrice: 9000, qty: 1, voided: true };
const bill: Bill = {
  ...createEmptyBill({ modes: ["DINE IN"] }),
  lines: [coffee, tea],
  table: "A3",
};

test("a bill replaces the saved one with the same number, and occupies its table", async () => {
  await storeBill(toNewOrder({ ...bill, salesNum: "N%1" }));
  await storeBill(toNewOrder({ ...bill, salesNum: "N01" }));
  await storeBill(toNewOrder({ ...bill, salesNum: "N%1", ongkir: 5000 }));
  const [newest, ...others] = await listSavedBills();
  expect(newest).toMatchObject({
    salesNum: "N%1",
    badge: "DI",
    mode: "Dine In",
    table: "A3",
    items: [coffee, tea],
    detail: "2 item · Rp 36.500 · 10:00",
  });
  expect(others).toMatchObject([{ salesNum: "N01" }]);
  expect(await query("SELECT status FROM ms_table")).toEqual([{ status: "terisi" }]);
  const { payload } = listOutbox()[0] ?? {};
  expect(payload).toMatchObject({ op: "table-occupy", table: "A3" });
});

test("a member who was registered on this device keeps the backend's id", async () => {
  const guests = { customer: "", memberId: "M104233", customerId: 42 };
  await storeBill(toNewOrder({ ...bill, guests }));
  const [saved] = await listSavedBills();
  const options = { modes: ["DINE IN"], editOrder: true, customItems: true };
  expect(saved && createLoadedBill(toLoadParams(saved), options)).toMatchObject({ guests });
});

test("if a bill can't be saved, the earlier one stays", async () => {
  await storeBill(toNewOrder({ ...bill, salesNum: "N1" }));
  watchStatements((sql) => {
    if (sql.includes("INSERT INTO tr_draftorder")) throw new Error("disk full");
  });
  await expect(storeBill(toNewOrder({ ...bill, salesNum: "N1" }))).rejects.toThrow("disk full");
  expect(await listSavedBills()).toHaveLength(1);
});

test("a bill whose note contains another bill's number isn't replaced", async () => {
  await storeBill(toNewOrder({ ...bill, salesNum: "N1", table: "A1" }));
  const note = "Gabung bayar dengan N1";
  await storeBill(toNewOrder({ ...bill, salesNum: "N12", lines: [{ ...coffee, note }] }));
  await storeBill(toNewOrder({ ...bill, salesNum: "N1", table: "A1" }));
  expect((await listSavedBills()).map(({ salesNum }) => salesNum)).toEqual(["N1", "N12"]);
  expect(await deleteSavedBillsWithNumber("N1", getDb())).toEqual(["A1"]);
  expect(await listSavedBills()).toMatchObject([{ salesNum: "N12" }]);
});

test("a bill stays saved until it is fully paid", async () => {
  await storeBill(toNewOrder({ ...bill, salesNum: "N1" }));
  await exec("INSERT INTO tr_saleshead (salesNum, tableNo, status) VALUES ('N1', 'A3', 'open')");
  expect(await deletePaidBill("N1", getDb())).toEqual([]);
  expect(await listSavedBills()).toHaveLength(1);
  await exec("UPDATE tr_saleshead SET status = 'paid'");
  expect(await deletePaidBill("N1", getDb())).toEqual(["A3"]);
  expect(await listSavedBills()).toEqual([]);
});

test("bills of another branch aren't listed", async () => {
  await storeBill(toNewOrder(bill));
  await exec("INSERT INTO tr_draftorder (id, payload) VALUES ('old', '{}'), ('bad', '{')");
  setTerminal({ terminalCode: "T04", branchId: "B004", branchName: "Fremantle" });
  expect((await listSavedBills()).map(({ id }) => id)).toEqual(["old"]);
});

test.each([
  [[coffee, null]],
  [[{ ...coffee, modifiers: "es" }]],
  [[{ ...coffee, modifiers: [null] }]],
])("a saved bill with the broken lines %j hides only itself", async (items) => {
  const payload = JSON.stringify({ items, salesNum: "N1", table: "A3" });
  await run("INSERT INTO tr_draftorder (id, payload) VALUES ('broken', ?)", [payload]);
  await storeBill(toNewOrder({ ...bill, salesNum: "N2" }));
  expect(await listTableOrders()).toMatchObject([{ salesNum: "N2" }]);
  await changeSavedBill("broken", (stored) => withItems(stored, stored.items), getDb());
  // The broken bill doesn't keep its table occupied.
  for (const saved of await listSavedBills()) await deleteSavedBill(saved);
  expect(await query("SELECT status FROM ms_table")).toEqual([{ status: "kosong" }]);
});

test("a line without a price, quantity or extras doesn't change what the others cost", async () => {
  const { basePrice, ...unpriced } = coffee;
  const { qty, ...uncounted } = coffee;
  const items = [coffee, unpriced, uncounted, { ...coffee, modifiers: null }];
  await run("INSERT INTO tr_draftorder (id, payload) VALUES ('old', ?)", [
    JSON.stringify({ items }),
  ]);
  const [saved] = await listSavedBills();
  expect(saved?.total).toBe(2 * draftToSaved("draft-1", { items: [coffee] }, null).total);
});

test.each([
  [{ mode: "TAKEAWAY" }, { badge: "TA", mode: "Take Away", title: "Take Away" }],
  [{ mode: "gofood" }, { badge: "GF", mode: "gofood" }],
  [
    { mode: "SHOPEEFOOD", title: "Sari" },
    { badge: "SF", title: "Sari" },
  ],
  [{ mode: "IN STORE ORDER" }, { badge: "OL", mode: "IN STORE ORDER" }],
  // The total is calculated anew. The stored one doesn't count.
  [{ items: [coffee], ongkir: 5000, total: 35_000 }, { detail: "2 item · Rp 36.500" }],
  [
    { voucher: { code: "TEN", amount: -3, rate: 10 } },
    { voucher: { code: "TEN", amount: 0, rate: 10 } },
  ],
])("a stored bill %j is shown as %j", (payload, shown) => {
  expect(draftToSaved("draft-1", payload, null)).toMatchObject(shown);
});

/** Waits until a closed screen has saved its bill. */
const waitForSave = () => jest.advanceTimersByTimeAsync(10);

async function closeScreenAfter(
  billStore: ReturnType<typeof createOpenBillStore>,
  work: () => void,
) {
  const close = setOpenBill(billStore);
  work();
  close();
  await waitForSave();
  return listSavedBills();
}

test("an order that was saved before a share was paid can be replaced", () => {
  const billStore = createOpenBillStore(bill);
  const close = setOpenBill(billStore);
  markOpenBillPaying()("N1", true);
  expect(canReplaceOpenBill()).toBe(true);
  // Dishes that are ordered after the first share aren't saved yet. The next share doesn't change
  // that.
  markOpenBillPaying("N1")("N1");
  expect(canReplaceOpenBill()).toBe(true);
  changeOpenBill((now) => ({ ...now, lines: [coffee, coffee] }));
  markOpenBillPaying("N1")("N1");
  expect(canReplaceOpenBill()).toBe(false);
  close();
});

test("an order is saved when its screen closes, unless it is saved, paid or voided already", async () => {
  const savedBills = await closeScreenAfter(createOpenBillStore(bill), () => {});
  expect(savedBills).toMatchObject([{ items: [coffee, tea], table: "A3", salesNum: /0001/ }]);

  const { salesNum = "" } = savedBills[0] ?? {};
  const billStore = createOpenBillStore(createEmptyBill({ modes: [] }));
  const loaded = { ...bill, salesNum };
  expect(await closeScreenAfter(billStore, () => billStore.load(loaded))).toHaveLength(1);
  const onlyVoided = createOpenBillStore({ ...bill, lines: [tea] });
  expect(await closeScreenAfter(onlyVoided, () => {})).toHaveLength(1);
  const paid = createOpenBillStore(bill);
  expect(await closeScreenAfter(paid, () => markOpenBillPaying())).toHaveLength(1);
  const saved = createOpenBillStore(bill);
  expect(await closeScreenAfter(saved, () => markBillSaved(bill.lines, ""))).toHaveLength(1);

  const changed = createOpenBillStore(createEmptyBill({ modes: [] }));
  const more = await closeScreenAfter(changed, () => {
    changed.load(loaded);
    changeOpenBill((now) => ({ ...now, lines: [coffee] }));
  });
  expect(more).toMatchObject([{ salesNum, items: [coffee] }]);
});

test("if a payment fails after its screen was closed, the order is saved", async () => {
  const billStore = createOpenBillStore({ ...bill, salesNum: "N1" });
  const close = setOpenBill(billStore);
  markOpenBillPaying("N2");
  const endPaying = markOpenBillPaying("N1");
  close();
  await waitForSave();
  expect(await listSavedBills()).toEqual([]);
  endPaying();
  await waitForSave();
  expect(await listSavedBills()).toMatchObject([{ salesNum: "N1" }]);
});

test("an order whose saved bill was deleted doesn't come back", async () => {
  await storeBill(toNewOrder({ ...bill, salesNum: "N1" }));
  const [entry] = await listSavedBills();
  const billStore = createOpenBillStore(bill);
  const close = setOpenBill(billStore);
  billStore.load({ ...bill, salesNum: "N1" });
  await deleteSavedBill(entry ?? { id: "" });
  clearIfOpen("N1");
  close();
  await waitForSave();
  expect(await listSavedBills()).toEqual([]);
});
