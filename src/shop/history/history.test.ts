import { openShop } from "../../../tests/unit/shop";
import type { ServerHistoryEntry } from "../../backend/api/merchantReads";
import { exec } from "../../base/db/database";
import { saveSession } from "../../session/session";
import { rememberLocalUser } from "../../staff/signIn/localUser";
import { makeReceipt } from "../receipt/receipt";
import { RECEIPT_PREFS_DEFAULT } from "../receipt/receiptPrefs";
import { saveSale } from "../sales/saleWriter";
import { serverIdForTxnKey } from "../sales/serverOrderId";
import { persistVoid, persistVoidDb } from "../voids/voidSale";
import {
  filterHistory,
  listHistoryDates,
  mergeHistoryTxns,
  NO_FILTER,
  turnoverOf,
} from "./historyList";
import { type HistoryTxn, modeLabel, paymentLabel } from "./historyTxn";
import { reprintParams } from "./reprint";
import { saleSums } from "./saleSums";
import { mapServerHistoryEntry } from "./serverHistory";
import { loadHistory, loadStoredSale } from "./storedHistory";
import { voidReceiptParams } from "./voidReceipt";

beforeEach(openShop);
afterEach(() => jest.useRealTimers());

const entry = (fields: Partial<ServerHistoryEntry>): ServerHistoryEntry => ({
  id: "1",
  orderNumber: "TO-1",
  orderType: "DINE_IN",
  status: "COMPLETED",
  items: [],
  paymentStatus: "PAID",
  paymentMethod: "CASH",
  tableNumber: "",
  customerName: "",
  subtotal: 0,
  discount: 0,
  tax: 0,
  total: 0,
  createdAt: "",
  paidAt: "",
  ...fields,
});

test("the history lists this branch's sales, newest first, with the amount that is due", async () => {
  await exec(`
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, status, grandTotal, paidAmount,
      paymentMethod, salesMode, tableNo, cashierName, onlineOrderId) VALUES
      ('S1', '1', 'B001', '2026-12-22T18:30:00Z', 'paid', 97700, 97700, 'Split', 'GRAB_FOOD', 'A3', 'Bima', '57'),
      ('S2', '2', 'B004', '2026-12-22T19:00:00Z', 'paid', 50, 50, 'Tunai', NULL, NULL, NULL, NULL),
      ('S3', '3', NULL, NULL, 'void', 0, 0, NULL, NULL, NULL, NULL, NULL),
      ('S4', '4', 'B001', '2026-12-22T20:00:00Z', 'open', 100000, 40000, 'Tunai', NULL, NULL, NULL, NULL),
      ('S5', '5', 'B001', '2026-12-20T20:00:00Z', 'open', 0, 0, 'Tunai', NULL, NULL, NULL, NULL),
      ('S6', '6', 'B001', '2026-12-23 02:30:00', 'paid', 9, 9, 'cash', NULL, NULL, NULL, NULL);
    INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, price, note) VALUES
      ('a', 'S1', 'Soto', 2, 15000.4, 'pedas'), ('b', 'S1', NULL, 0, NULL, '');
    INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount) VALUES
      ('z', 'S1', 'QRIS', 50000), ('a', 'S1', 'Tunai', 47700), ('b', 'S6', 'cash', 9), ('c', 'S6', 'Refund', -1)`);
  const list = await loadHistory();
  expect(list.map(({ no, status, owed }) => [no, status, owed])).toEqual([
    ["S4", "Batal", 60_000],
    ["S6", "Selesai", undefined],
    ["S1", "Selesai", undefined],
    ["S5", "Batal", undefined],
    ["S3", "Void", undefined],
  ]);
  expect(list[1]).toMatchObject({ date: "23 Des 2026", time: "02:30", payment: "Tunai" });
  expect(list[2]).toMatchObject({
    date: "23 Des 2026",
    time: "01:30",
    payment: "QRIS",
    mode: "Grab Food",
    table: "A3",
    items: [
      { name: "Soto", qty: 2, price: 15_000, note: "pedas" },
      { name: "-", qty: 0, price: 0 },
    ],
  });
  expect(list.filter(({ paidWith }) => paidWith).map(({ no }) => no)).toEqual(["S1"]);
  expect(turnoverOf(list).byMethod).toEqual([
    { method: "Tunai", sum: 47_709 },
    { method: "QRIS", sum: 50_000 },
  ]);
  expect(list[4]).toMatchObject({ date: "-", time: "", payment: "Tunai", cashier: "-" });
  expect(await loadHistory(0)).toHaveLength(1);
});

test("on the day after a busy one, all its sales are still listed", async () => {
  await exec(`
    DELETE FROM tr_saleshead;
    WITH RECURSIVE count(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM count WHERE n < 639)
    INSERT INTO tr_saleshead (salesNum, branchId, salesDate)
      SELECT n, 'B001', strftime('%Y-%m-%dT%H:%M:%fZ', '2026-12-20 17:00', (n - 320) || ' seconds') FROM count`);
  expect(await loadHistory()).toHaveLength(320);
});

test.each([
  ["%Y-%m-%dT%H:%M:%fZ", "-7 hours"],
  ["%Y-%m-%d %H:%M:%S", "0 hours"],
  ["%Y-%m-%dT%H:%M:%S+07:00", "0 hours"],
])("each day in the history has all its sales if times are stored as %s", async (format, shift) => {
  await exec(`
    DELETE FROM tr_saleshead;
    WITH RECURSIVE count(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM count WHERE n < 639)
    INSERT INTO tr_saleshead (salesNum, branchId, salesDate)
      SELECT n, 'B001', strftime('${format}', '2026-12-16', (n / 80) || ' days', (n % 80 * 17) || ' minutes', '${shift}') FROM count`);
  const sales = await loadHistory();
  expect([sales.length, listHistoryDates(sales).length]).toEqual([320, 4]);
});

test("if the clock is months behind, the newest days are listed whole, and today's sales too", async () => {
  await exec(`
    DELETE FROM tr_saleshead;
    WITH RECURSIVE count(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM count WHERE n < 999)
    INSERT INTO tr_saleshead (salesNum, branchId, salesDate)
      SELECT n, 'B001', strftime('%Y-%m-%dT%H:%M:%fZ', '2027-05-31 17:00', (n * 18) || ' minutes') FROM count;
    INSERT INTO tr_saleshead (salesNum, branchId, salesDate) VALUES ('today', 'B001', '${new Date().toISOString()}')`);
  const numbers = (await loadHistory()).map(({ no }) => no);
  expect(numbers).toHaveLength(361);
  expect([numbers[0], numbers[359], numbers[360]]).toEqual(["999", "640", "today"]);
});

test("a pulled sale shows its cashier's name as far as the device has it", async () => {
  await rememberLocalUser({
    id: "4",
    username: "sekar",
    name: "Sekar Puspita",
    branchId: "B001",
    role: "staff",
  });
  await exec(`
    DELETE FROM tr_saleshead;
    INSERT INTO ms_posuser (id, username) VALUES ('5', 'liam');
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, userId) VALUES
      ('S7', '7', 'B001', '2026-12-22T18:00:00Z', '4'),
      ('S8', '8', 'B001', '2026-12-22T17:00:00Z', '5'),
      ('S9', '9', 'B001', '2026-12-22T16:00:00Z', '6')`);
  const cashiers = (await loadHistory()).map(({ cashier }) => cashier);
  expect(cashiers).toEqual(["Sekar Puspita", "liam", "-"]);
});

test.each([
  ["TAKEAWAY", "Take Away"],
  ["in_store_service", "In-Store Service"],
  ["SERVICE", "Service"],
  ["GRAB_FOOD", "Grab Food"],
  [null, "Dine In"],
])("the stored mode %p is shown as %p", (mode, label) => expect(modeLabel(mode)).toBe(label));

test.each([
  [{ status: "COMPLETED", paymentStatus: "REFUNDED" }, "Batal", "Tunai"],
  [{ status: "VOIDED", paymentStatus: "REFUNDED", paymentMethod: " ovo " }, "Void", "ovo"],
  [{ paymentMethod: "card_on_counter" }, "Selesai", "Kartu"],
  [{ paymentMethod: "" }, "Selesai", "Tunai"],
])("the backend's order %j is %s, paid with %s", (fields, status, payment) => {
  expect(mapServerHistoryEntry(entry(fields))).toMatchObject({ status, payment });
});

test("an order without a numeric id is listed by its number", () => {
  const ids = [" 42 ", "abc"].map((id) =>
    mapServerHistoryEntry(entry({ id, orderNumber: `No-${id}` })),
  );
  expect(ids.map(({ id }) => id)).toEqual(["srv-42", "srv-No-abc"]);
  expect(["No- 42 ", "srv-42", "No-abc"].map(serverIdForTxnKey)).toEqual([42, 42, null]);
});

const txn = (fields: Partial<HistoryTxn>): HistoryTxn => ({
  id: fields.no ?? "",
  no: "",
  date: "23 Dec 2026",
  time: "10:00",
  cashier: "-",
  items: [],
  mode: "Dine In",
  subtotal: 0,
  discount: 0,
  tax: 0,
  total: 0,
  payment: "Tunai",
  status: "Selesai",
  ...fields,
});

test("an order of the backend isn't listed if it is stored as a sale", () => {
  const stored = [txn({ no: "S9", serverId: 1206 })];
  const orders = [
    txn({ no: "S10", serverId: 1206 }),
    txn({ no: "S9", serverId: 4711 }),
    txn({ no: "TO-1", serverId: 7 }),
    txn({ no: " " }),
  ];
  expect(mergeHistoryTxns(stored, orders).map(({ no }) => no)).toEqual(["S9", "TO-1"]);
  expect(mergeHistoryTxns(stored, orders.slice(0, 2))).toBe(stored);
  // Another till has voided the sale.
  const voided = orders.map((order) => ({ ...order, refund: "all" as const }));
  expect(mergeHistoryTxns(stored, voided.slice(0, 1))).toMatchObject([{ status: "Void" }]);
  expect(mergeHistoryTxns(stored, voided.slice(1, 2))).toBe(stored);
});

const TILL_NUMBER = "TRX-B001-K02-20261223-0001-00AB";

test.each([
  ["Void", { serverId: 7 }, { paymentStatus: "REFUNDED" }],
  ["Void", { no: TILL_NUMBER }, { paymentStatus: "REFUNDED" }],
  ["Void", { serverId: 7, hasRefund: true }, { paymentStatus: "VOIDED" }],
  ["Void", { serverId: 7, hasRefund: true }, { paymentStatus: "REFUNDED", total: 0 }],
  // The refund of the dishes that this device has stored may be the only one.
  ["Selesai", { serverId: 7, hasRefund: true }, { paymentStatus: "REFUNDED", total: 9000 }],
  ["Selesai", { serverId: 7 }, { paymentStatus: "PARTIALLY_REFUNDED" }],
  ["Selesai", { no: TILL_NUMBER }, { status: "CANCELLED" }],
  ["Selesai", { no: TILL_NUMBER, serverId: 8 }, { paymentStatus: "REFUNDED" }],
  // The backend may have given this number to another order on another day.
  ["Selesai", { no: "A-12" }, { paymentStatus: "REFUNDED" }],
])("a paid sale is shown as %s: %j, order %j", (status, fields, order) => {
  const sale = txn({ no: "S9", ...fields });
  const orders = [mapServerHistoryEntry(entry({ id: "7", orderNumber: sale.no, ...order }))];
  expect(mergeHistoryTxns([sale], orders)).toMatchObject([{ status }]);
});

test("sales can be searched and filtered, and paid ones are added up", () => {
  const all = [
    txn({ no: "TRX-0001", total: 30_000 }),
    txn({ no: "TRX-0002", total: 20_000, payment: "QRIS", cashier: "Bima" }),
    txn({ no: "TRX-0003", total: 90_000, payment: "QRIS", status: "Batal" }),
  ];
  const find = (filter: object) =>
    filterHistory(all, { ...NO_FILTER, ...filter }).map(({ no }) => no.at(-1));
  expect(find({ search: " bill-0001 " })).toEqual(["1"]);
  expect(find({ search: "bim" })).toEqual(["2"]);
  expect(find({ search: "qris", status: "Batal" })).toEqual(["3"]);
  expect(find({ payment: "QRIS", date: "22 Des 2026" })).toEqual([]);
  const paidWith = [
    { method: "Tunai", amount: 20_000 },
    { method: "QRIS", amount: 10_000 },
  ];
  const split = txn({ no: "TRX-0004", total: 30_000, paidWith });
  expect(filterHistory([split], { ...NO_FILTER, payment: "QRIS" })).toEqual([split]);
  expect(paymentLabel(split)).toBe("Tunai + QRIS");
  expect(turnoverOf(all)).toEqual({
    sum: 50_000,
    count: 2,
    byMethod: [
      { method: "Tunai", sum: 30_000 },
      { method: "QRIS", sum: 20_000 },
    ],
  });
});

test("subtotal, charges and total add up for every sale", () => {
  const soto = { name: "Soto", qty: 2, price: 27_500, discount: 1500, amount: 59_500 };
  const kopi = { name: "Kopi", qty: 1, price: 18_900 };
  const sums = (fields: Partial<HistoryTxn>) =>
    saleSums(txn({ items: [soto, kopi], discount: 9340, ...fields }));
  const charges = { service: 3528, tip: 7840, rounding: 12 };
  expect(sums({ total: 81_940, charges })).toEqual({
    subtotal: 78_400,
    charges: { ...charges, discount: 7840 },
  });
  expect(sums({ total: 90_000, charges })).toMatchObject({ charges: { ...charges, other: 220 } });
  expect(sums({ total: 70_000, isForeign: true })).toEqual({
    subtotal: 78_400,
    charges: { discount: 9340, other: 940 },
  });
  expect(sums({ total: 25_200, items: [], charges: { service: 1200 } }).subtotal).toBe(24_000);
  expect(sums({ total: 0, status: "Void", subtotal: 78_400, charges }).charges).toEqual({
    takenBack: 78_400,
  });
});

test("a receipt that is printed again has the same sums, also after a dish was voided", async () => {
  const { salesNum } = await saveSale({
    method: "Tunai",
    grandTotal: 81_940,
    cash: 90_000,
    change: 8_060,
    discountTotal: 9340,
    serviceTotal: 3528,
    vatTotal: 6992,
    tipTotal: 7840,
    rounding: 12,
    items: [
      {
        id: "m1",
        name: "Soto",
        basePrice: 27_500,
        qty: 2,
        discount: 1500,
        modifiers: [{ name: "Telur", price: 3000 }],
      },
      { id: "m2", name: "Kopi", basePrice: 18_900, qty: 1 },
    ],
  });
  const reprint = async () => {
    const [sale] = await loadHistory(1);
    if (!sale) throw new Error("The sale isn't listed.");
    const params = await reprintParams(sale);
    const { lines, charges, total, cash, refunds } = makeReceipt(params, RECEIPT_PREFS_DEFAULT);
    const sums = [params.discount, lines.map(({ amount }) => amount), charges.discount, total];
    return [...sums, cash?.received, cash?.change, refunds[0]?.amount];
  };
  expect(await reprint()).toEqual([9340, [59_500, 18_900], 7840, 81_940, 90_000, 8060, undefined]);
  await exec(`
    UPDATE tr_saleshead SET subtotal = 48650, grandTotal = 52190 WHERE salesNum = '${salesNum}';
    UPDATE tr_salesmenu SET qty = 1, discount = 750, subtotal = 29750 WHERE menuId = 'm1';
    UPDATE tr_salesmenuextra SET qty = 1, subtotal = 3000;
    INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount, changeAmount)
      VALUES ('r', '${salesNum}', 'Refund', -29750, 0)`);
  expect(await reprint()).toEqual([8590, [29_750, 18_900], 7840, 52_190, 90_000, 8060, 29_750]);
});

test.each([
  ["nothing", [], { payments: [], rest: 0 }],
  ["a part", [40_000], { payments: [{ method: "Tunai", amount: 40_000 }], rest: 60_000 }],
])("a receipt that is printed again shows that %s is paid", async (_, amounts, expected) => {
  const { salesNum } = await saveSale({
    method: "cash",
    grandTotal: 100_000,
    items: [{ id: "m1", name: "Soto", basePrice: 100_000, qty: 1 }],
    payments: amounts.map((amount) => ({ method: "cash", amount })),
  });
  // Simulates a sale that was made by moving dishes.
  if (amounts.length === 0) await exec("UPDATE tr_saleshead SET status = 'open', paidAmount = 0");
  const sale = await loadStoredSale(salesNum);
  if (!sale) throw new Error("The sale isn't stored.");
  const receipt = makeReceipt(await reprintParams(sale), RECEIPT_PREFS_DEFAULT);
  expect(receipt).toMatchObject({ isUnpaid: true, total: 100_000, ...expected });
});

test("the receipt of another till's order has nothing of this till's sale with the same number", async () => {
  const items = [{ id: "m1", name: "Soto", basePrice: 25_000, qty: 1 }];
  await saveSale({ salesNum: "TO-1", method: "cash", grandTotal: 30_000, tipTotal: 5000, items });
  const order = mapServerHistoryEntry(
    entry({ items: [{ name: "Latte", qty: 1, price: 27_000 }], total: 27_000 }),
  );
  const receipt = makeReceipt(await reprintParams(order), RECEIPT_PREFS_DEFAULT);
  expect(receipt).toMatchObject({ charges: {}, qr: "" });
});

test("a receipt that is printed again has the sale's time and cashier, and adds up even if charges are unknown", async () => {
  saveSession({ userId: "2", username: "bima", name: "Bima" });
  await exec(`
    INSERT INTO ms_posuser (id, username) VALUES ('3', 'sekar');
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, status, grandTotal,
      serviceCharge, userId) VALUES ('P1', '1', 'B001', '2026-12-21 19:05:00', 'paid', 31500, 1350, '3');
    INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, price, subtotal)
      VALUES ('a', 'P1', 'Latte', 1, 27000, 27000)`);
  const order = {
    orderNumber: "TO-1",
    paidAt: "2026-12-21T12:05:00Z",
    discount: 2000,
    total: 26_250,
  };
  const items = [{ name: "Latte", qty: 1, price: 27_000 }];
  const [pulled] = await loadHistory();
  const foreign = mapServerHistoryEntry(entry({ ...order, items, customerName: "Ani" }));
  const read = async (sale = foreign) =>
    makeReceipt(await reprintParams(sale), RECEIPT_PREFS_DEFAULT);
  const at = { date: "21 Dec 2026", time: "19:05" };
  expect(await read(pulled)).toMatchObject({
    ...at,
    cashier: "sekar",
    total: 31_500,
    charges: { service: 1350, other: 3150 },
  });
  expect(await read()).toMatchObject({
    ...at,
    cashier: "",
    total: 26_250,
    charges: { discount: 2000, other: 1250 },
  });
});

test("another till's sale has its whole discount, also after a dish was voided here", async () => {
  await exec(`
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, status, grandTotal, paidAmount,
      serviceCharge, voucherAmount)
      VALUES ('P1', '1', 'B001', '2026-12-21 19:05:00', 'paid', 75000, 75000, 3000, 30000);
    INSERT INTO tr_salesmenu (id, salesNum, menuId, menuName, qty, price, subtotal) VALUES
      ('a', 'P1', 'm1', 'Soto', 2, 30000, 60000), ('b', 'P1', 'm2', 'Kopi', 1, 30000, 30000)`);
  // The delivery and packaging fees, which the backend's sales don't have, are 12,000.
  const charges = { service: 3000, discount: 30_000, other: 12_000 };
  const read = async () => {
    const sale = await loadStoredSale("P1");
    if (!sale) throw new Error("The sale isn't stored.");
    const { subtotal, total, ...receipt } = makeReceipt(
      await reprintParams(sale),
      RECEIPT_PREFS_DEFAULT,
    );
    expect(saleSums(sale)).toEqual({ subtotal, charges });
    expect(receipt.charges).toEqual(charges);
    return [subtotal, total];
  };
  expect(await read()).toEqual([90_000, 75_000]);
  await persistVoid("P1", [{ id: "m1", qty: 1 }], "Habis");
  expect(await read()).toEqual([60_000, 45_000]);
});

test("the dishes of another till's void sale add up to its subtotal, although the backend's is lower", async () => {
  await exec(`
    INSERT INTO tr_saleshead (salesNum, branchId, status, subtotal, grandTotal) VALUES ('P2', 'B001', 'paid', 43000, 43000);
    INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, price, subtotal) VALUES ('c', 'P2', 'Soto', 1, 73000, 73000)`);
  await persistVoidDb("P2", "Habis");
  const sale = await loadStoredSale("P2");
  expect(sale && saleSums(sale)).toEqual({ subtotal: 73_000, charges: { takenBack: 73_000 } });
});

test("the receipt of a void lists the refund dish by dish", async () => {
  await saveSale({
    method: "Tunai",
    grandTotal: 42_200,
    discountTotal: 26_800,
    items: ["Soto", "Rawon", "Rujak"].map((name) => ({
      id: name,
      name,
      basePrice: 23_000,
      qty: 1,
    })),
  });
  const [sale] = await loadHistory(1);
  if (!sale) throw new Error("The sale isn't listed.");
  for (const listed of [sale, { ...sale, isForeign: true }]) {
    const params = await voidReceiptParams(listed, "Salah input");
    const { total, voided } = makeReceipt(params, RECEIPT_PREFS_DEFAULT);
    const sum = voided?.lines.reduce((all, { amount }) => all + Math.round(amount), 0);
    expect([total, voided?.total, sum]).toEqual([-42_200, 42_200, 42_200]);
  }
});

test("the receipt of a void sale has a total of 0 and shows how the sale was paid", async () => {
  await exec(`
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, salesDate, status, subtotal, grandTotal, tip,
      customerName) VALUES ('V1', 'v', 'B001', '2027-01-01 10:00:00', 'void', 66000, 0, 700, 'Bu Sari');
    INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, price)
      VALUES ('v1', 'V1', 'Soto', 1, 34000), ('v2', 'V1', 'Rawon', 1, 32000);
    INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount) VALUES
      ('v1', 'V1', 'Tunai', 49300), ('v2', 'V1', 'QRIS', 20700), ('v3', 'V1', 'Refund', -70000)`);
  const [sale] = await loadHistory(1);
  if (!sale) throw new Error("The sale isn't listed.");
  const receipt = makeReceipt(await reprintParams(sale), RECEIPT_PREFS_DEFAULT);
  expect(receipt).toMatchObject({
    subtotal: 66_000,
    total: 0,
    isVoided: true,
    payments: [{ amount: 49_300 }, { amount: 20_700 }],
    refunds: [{ amount: 49_300 }, { amount: 20_700 }],
  });
  expect(receipt.charges).toEqual({ takenBack: 66_000 });
  expect(receipt.method).toBe("Tunai + QRIS");
  expect(receipt.cashier).toMatch(/Bu Sari$/);
});
