import { enqueueUntyped } from "../../../tests/unit/queue";
import type { SalePayload } from "../../backend/outbox/entries";
import {
  keepOnlyItems,
  listOutbox,
  persistOutbox,
  queueStoredEntries,
} from "../../backend/outbox/outbox";
import { listStoredEntries, storeEntry } from "../../backend/outbox/storedEntries";
import { exec, getDb, initDb, query, run } from "../../base/db/database";
import { keyValue } from "../../platform/keyValue";
import { setTerminal } from "../../session/binding";
import { appendGroupPayment } from "../sales/groupPayment";
import { moveSaleItems } from "./moveSaleItems";

beforeEach(async () => {
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "" });
  keepOnlyItems([]);
  await initDb();
  for (const table of [
    "saleshead",
    "salesmenu",
    "salesmenuextra",
    "salespayment",
    "kitchenticket",
    "kvoprocessqueue",
  ]) {
    await exec(`DELETE FROM tr_${table}`);
  }
  await exec(`
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, tableNo, userId, customerId,
      subtotal, tax, serviceCharge, rounding, grandTotal, status)
    VALUES ('S1', 'c1', 'B001', 'A1', 'u1', 42, 99300, 9841, 4965, 35, 104300, 'open');
    INSERT INTO tr_salesmenu (id, salesNum, client_id, menuId, menuName, qty, price, discount, subtotal)
    VALUES ('l1', 'S1', 'c1', 'm1', 'Rendang', 1, 61300, 0, 61300),
      ('l2', 'S1', 'c1', 'm2', 'Sate', 2, 20000, 2000, 38000)`);
});

const AMOUNT_COLUMNS = "subtotal, discount, tax, serviceCharge, rounding, grandTotal";
const readAmounts = async (salesNum: string) =>
  (await query(`SELECT ${AMOUNT_COLUMNS} FROM tr_saleshead WHERE salesNum = ?`, [salesNum]))[0];
const readLines = (salesNum: string) =>
  query("SELECT * FROM tr_salesmenu WHERE salesNum = ? ORDER BY rowid", [salesNum]);

test("a line moves to an empty table, and both totals together are as high as before", async () => {
  const moved = await moveSaleItems({
    fromSalesNum: "S1",
    toTableNo: "B2",
    // More pieces than there are, listed twice.
    moves: [
      { id: "l2", qty: 1 },
      { id: "gone", qty: 1 },
      { id: "l2", qty: 5 },
    ],
  });
  const to = moved.toSalesNum;
  expect(moved).toEqual({ fromSalesNum: "S1", toSalesNum: to, movedIds: ["l2"] });
  expect(to).toMatch(/^TRX-B001-T01-\d{8}-0001-/);
  expect(await readAmounts(to)).toEqual({
    subtotal: 38_000,
    discount: 2_000,
    tax: 3_766,
    serviceCharge: 1_900,
    rounding: 0,
    grandTotal: 39_900,
  });
  expect(await readAmounts("S1")).toEqual({
    subtotal: 61_300,
    discount: 0,
    tax: 6_075,
    serviceCharge: 3_065,
    rounding: 35,
    grandTotal: 64_400,
  });
  expect(await query("SELECT * FROM tr_saleshead WHERE salesNum = ?", [to])).toMatchObject([
    { tableNo: "B2", status: "open", customerId: 42, queueNumber: "0001", cashierName: "u1" },
  ]);
  expect(await query("SELECT id, status FROM tr_kitchenticket")).toEqual([
    { id: `kt-${to}`, status: "Baru" },
  ]);
  // The backend gave no answer, so the report is queued for the next push.
  const report = { op: "move-items", fromSalesNum: "S1", toSalesNum: to, toTableNo: "B2" };
  expect(listOutbox().map(({ payload }) => payload)).toMatchObject([
    {
      ...report,
      itemIds: ["l2"],
      moveLines: [{ id: "m2", name: "Sate", qty: 2, left: 0, joined: 2 }],
    },
    { table: "tr_saleshead", rowId: to, op: "insert" },
    { table: "tr_salesmenu", rowId: "l2", op: "update" },
    { table: "tr_saleshead", rowId: "S1", op: "update" },
    { table: "tr_saleshead", rowId: to, op: "update" },
  ]);
  // As if the app had ended before the outbox was stored.
  keepOnlyItems([]);
  await queueStoredEntries();
  expect(listOutbox().map(({ payload }) => payload)).toMatchObject([report]);
});

test("some pieces of a line join the bill of the other table, with their share of the extras", async () => {
  await exec(`
    INSERT INTO tr_saleshead (salesNum, client_id, serviceCharge, grandTotal)
    VALUES ('S2', 'c2', 500, 10500);
    INSERT INTO tr_salesmenu (id, salesNum, qty, subtotal) VALUES ('l9', 'S2', 1, 10000);
    UPDATE tr_salesmenu SET qty = 3, discount = 3000, subtotal = 90000 WHERE id = 'l1';
    INSERT INTO tr_salesmenuextra (id, salesMenuId, salesNum, extraName, qty, price)
    VALUES ('e1', 'l1', 'S1', 'Telur', 3, 2000), ('e2', 'l1', 'S1', 'Nasi', 1, 5000)`);
  const move = { fromSalesNum: "S1", toTableNo: "B2", toSalesNum: "S2" };
  const { movedIds } = await moveSaleItems({ ...move, moves: [{ id: "l1", qty: 2 }] });
  expect(await readLines("S2")).toMatchObject([
    { id: "l9" },
    { id: movedIds[0], client_id: "c2", menuId: "m1", qty: 2, discount: 2_000, subtotal: 60_000 },
  ]);
  expect(await readLines("S1")).toMatchObject([
    { id: "l1", qty: 1, discount: 1_000, subtotal: 30_000 },
    { id: "l2" },
  ]);
  const extras = await query(
    "SELECT salesNum, salesMenuId, extraName, qty, subtotal FROM tr_salesmenuextra ORDER BY rowid",
  );
  expect(extras).toEqual([
    { salesNum: "S1", salesMenuId: "l1", extraName: "Telur", qty: 1, subtotal: 2_000 },
    { salesNum: "S2", salesMenuId: movedIds[0], extraName: "Telur", qty: 2, subtotal: 4_000 },
    { salesNum: "S2", salesMenuId: movedIds[0], extraName: "Nasi", qty: 1, subtotal: 5_000 },
  ]);
  // The moved dishes are 60,000 of the 128,000 for all lines, so they get 2,327 of the service
  // charge.
  expect(await readAmounts("S2")).toMatchObject({ serviceCharge: 2_827, grandTotal: 72_800 });
});

const findQueuedOrder = () => listOutbox().find(({ id }) => id === "order-c1")?.payload;

test("a whole bill moves with its payments and its queued entries", async () => {
  await run(
    `UPDATE tr_saleshead SET paidAmount = 60000, paymentMethod = 'QRIS', voucherCode = 'HEMAT',
       tip = 1000, onlineOrderId = '57'`,
  );
  const payload = { client_id: "c1", salesNum: "S1", total: 104300 } as SalePayload;
  await storeEntry({ id: "order-c1", kind: "order", payload }, getDb());
  await exec("INSERT INTO tr_salespayment (id, salesNum, amount) VALUES ('p1', 'S1', 60000)");
  await exec("INSERT INTO tr_kitchenticket (id, salesNum) VALUES ('kt-S1', 'S1')");
  // One dish was cancelled.
  await exec("INSERT INTO tr_salesmenu (id, salesNum, qty, subtotal) VALUES ('l3', 'S1', 0, 0)");
  enqueueUntyped("order", { client_id: "c1", salesNum: "S1", displayNo: "S1" }, "order-c1");

  const moves = ["l1", "l2"].map((id) => ({ id, qty: 2 }));
  const { toSalesNum } = await moveSaleItems({ fromSalesNum: "S1", toTableNo: "B2", moves });
  const bills = await query("SELECT * FROM tr_saleshead ORDER BY rowid");
  expect(bills).toMatchObject([
    {
      salesNum: "S1",
      subtotal: 0,
      tax: 0,
      serviceCharge: 0,
      grandTotal: 0,
      paidAmount: 0,
      paymentMethod: null,
      voucherCode: null,
      tip: 0,
      onlineOrderId: null,
    },
    {
      salesNum: toSalesNum,
      subtotal: 99_300,
      serviceCharge: 4_965,
      grandTotal: 104_300,
      paidAmount: 60_000,
      paymentMethod: "QRIS",
      voucherCode: "HEMAT",
      tip: 1_000,
      onlineOrderId: "57",
      status: "open",
    },
  ]);
  const storedPayload = { client_id: "c1", salesNum: toSalesNum, total: 104300 };
  expect((await listStoredEntries())[0]).toMatchObject({ id: "order-c1", payload: storedPayload });
  expect(findQueuedOrder()).toEqual({
    client_id: "c1",
    salesNum: toSalesNum,
    displayNo: toSalesNum,
  });
  for (const table of ["tr_salespayment", "tr_kitchenticket"]) {
    expect(await query(`SELECT salesNum FROM ${table}`)).toEqual([{ salesNum: toSalesNum }]);
  }

  // As if the app had ended before the outbox got the new number.
  keepOnlyItems([]);
  enqueueUntyped("order", { client_id: "c1", salesNum: "S1" }, "order-c1");
  await queueStoredEntries();
  expect(findQueuedOrder()).toMatchObject({ salesNum: toSalesNum });
});

test("the outbox is never stored with the move of a whole bill and the bill's former number", async () => {
  enqueueUntyped("order", { action: "void", no: "S1", salesNum: "S1", voidLines: [] }, "void");
  await persistOutbox();
  const storing = jest.spyOn(keyValue, "setItem");
  const moves = ["l1", "l2"].map((id) => ({ id, qty: 2 }));
  const { toSalesNum } = await moveSaleItems({ fromSalesNum: "S1", toTableNo: "B2", moves });
  await persistOutbox();
  const stored = storing.mock.calls.find(([, text]) => text.includes("move-items"));
  expect(JSON.parse(stored?.[1] ?? "[]")[0]).toMatchObject({
    id: "void",
    payload: { salesNum: toSalesNum },
  });
});

const REQUEST = { fromSalesNum: "S1", toTableNo: "B2", moves: [{ id: "l1", qty: 1 }] };

const readTotals = () => query("SELECT grandTotal, status FROM tr_saleshead ORDER BY rowid");

test("if both sales are still queued, the backend gets each dish once", async () => {
  await exec(`UPDATE tr_saleshead SET paidAmount = 20000;
    INSERT INTO tr_saleshead (salesNum, client_id, grandTotal, paidAmount) VALUES ('S2', 'c2', 10000, 5000);
    INSERT INTO tr_salesmenu (id, salesNum, menuId, qty, price, subtotal)
    VALUES ('l9', 'S2', 'm9', 1, 10000, 10000)`);
  const payments = [{ method: "Tunai", amount: 20_000 }];
  for (const [salesNum, clientId] of [
    ["S1", "c1"],
    ["S2", "c2"],
  ]) {
    const payload = { salesNum, displayNo: salesNum, payments } as SalePayload;
    await storeEntry({ id: `order-${clientId}`, kind: "order", payload }, getDb());
    enqueueUntyped("order", payload, `order-${clientId}`);
  }
  await moveSaleItems({ ...REQUEST, toSalesNum: "S2" });

  const dishes = [
    { payments, total: 39_900, items: [{ menuId: "m2", qty: 2 }] },
    { payments, total: 74_400, items: [{ menuId: "m1", qty: 1 }, { menuId: "m9" }] },
  ];
  const sales = () => listOutbox().filter(({ kind }) => kind === "order");
  expect(sales().map(({ payload }) => payload)).toMatchObject(dishes);
  // As if the app had ended before the outbox was stored.
  keepOnlyItems([]);
  await queueStoredEntries();
  expect(sales().map(({ payload }) => payload)).toMatchObject(dishes);
});

test("a dish that joins an order in the backend is sent with its own sale, so that the kitchen gets it", async () => {
  await exec(
    `INSERT INTO tr_saleshead (salesNum, client_id, onlineOrderId) VALUES ('S2', 'c2', '57')`,
  );
  const items = [{ menuId: "m1", qty: 1 }];
  const payload = { client_id: "c1", salesNum: "S1", displayNo: "S1", items } as SalePayload;
  await storeEntry({ id: "order-c1", kind: "order", payload }, getDb());
  enqueueUntyped("order", payload, "order-c1");
  await moveSaleItems({ ...REQUEST, toSalesNum: "S2" });
  expect(findQueuedOrder()).toEqual(payload);
});

test("a dish that was voided before the move is removed once, whether its sale was sent or not", async () => {
  const queueVoid = (salesNum: string) => {
    const voidLines = [{ id: "m2", qty: 1 }];
    enqueueUntyped("order", { action: "void", no: salesNum, salesNum, voidLines }, salesNum);
  };
  const items = [
    { menuId: "m1", qty: 1 },
    { menuId: "m2", qty: 3 },
  ];
  const payload = { client_id: "c1", salesNum: "S1", displayNo: "S1", items } as SalePayload;
  await storeEntry({ id: "order-c1", kind: "order", payload }, getDb());
  enqueueUntyped("order", payload, "order-c1");
  queueVoid("S1");
  const { toSalesNum } = await moveSaleItems(REQUEST);
  expect(findQueuedOrder()?.items).toMatchObject([
    { menuId: "m2", qty: 1 },
    { menuId: "m2", qty: 2 },
  ]);
  // The new sale is sent for the first time, as it is by then.
  queueVoid(toSalesNum);
  await appendGroupPayment(toSalesNum, {
    method: "cash",
    payments: [{ method: "cash", amount: 1 }],
  });
  expect(listOutbox().flatMap(({ id, payload }) => (payload.action ? [id] : []))).toEqual(["S1"]);
});

test("if a voucher covers most of the bill, the moved dishes cost no more than the bill", async () => {
  await exec(`UPDATE tr_saleshead SET subtotal = 5300, serviceCharge = 265, tax = 0, rounding = 35,
    voucherAmount = 94000, grandTotal = 5600`);
  await moveSaleItems(REQUEST);
  expect(await readTotals()).toEqual([
    // Nothing was paid for it, so the cashier has to close it.
    { grandTotal: 0, status: "open" },
    { grandTotal: 5_600, status: "open" },
  ]);
});

test("if the remaining dishes are already paid, the bill is closed and settled in the backend", async () => {
  await exec(`UPDATE tr_saleshead SET paidAmount = 39913, onlineOrderId = '57';
    INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount) VALUES ('p1', 'S1', 'qris', 39913)`);
  const { toSalesNum } = await moveSaleItems(REQUEST);
  expect(await readTotals()).toEqual([
    { grandTotal: 39_913, status: "paid" },
    { grandTotal: 64_387, status: "open" },
  ]);
  const settlement = { op: "pos-settle", serverId: 57, method: "QRIS", amountPaid: 39_913 };
  expect(listOutbox().at(-1)?.payload).toMatchObject(settlement);
  keepOnlyItems([]);
  await queueStoredEntries();
  const report = { op: "move-items", toSalesNum };
  expect(listOutbox().map(({ payload }) => payload)).toMatchObject([settlement, report]);

  // The backend doesn't have the other bill yet, so its first part payment sends the whole bill.
  keepOnlyItems([]);
  await appendGroupPayment(toSalesNum, {
    method: "cash",
    payments: [{ method: "cash", amount: 60_000 }],
  });
  const bill = {
    salesNum: toSalesNum,
    grandTotal: 64_387,
    serviceTotal: 3_065,
    tableId: "B2",
    items: [{ menuId: "m1", name: "Rendang", qty: 1, price: 61_300 }],
    payments: [{ method: "Tunai", amount: 60_000 }],
  };
  expect(listOutbox().map(({ payload }) => payload)).toMatchObject([bill]);
  const [order] = listOutbox();
  keepOnlyItems([]);
  await queueStoredEntries();
  expect(listOutbox()).toMatchObject([
    { payload: settlement },
    { payload: report },
    { id: order?.id, payload: bill },
  ]);
});

test.each([
  ["no quantity", { moves: [{ id: "l1", qty: 0 }] }, "", /butuh bill asal/],
  ["no table", { toTableNo: " " }, "", /butuh bill asal/],
  ["no such bill", { fromSalesNum: "S7" }, "", "Bill asal S7 tidak ditemukan."],
  ["a paid bill", {}, "UPDATE tr_saleshead SET status = 'paid'", /^Bill S1 sudah lunas/],
  ["no such line", { moves: [{ id: "l7", qty: 1 }] }, "", /tidak ada di bill asal/],
  ["the same bill", { toSalesNum: "S1" }, "", "Bill tujuan sama dengan bill asal."],
  [
    "a paid bill to go to",
    { toSalesNum: "S2" },
    "INSERT INTO tr_saleshead (salesNum, status) VALUES ('S2', 'paid')",
    /^Bill tujuan S2 sudah lunas/,
  ],
  ["a cancelled bill", {}, "UPDATE tr_saleshead SET status = 'void'", /^Bill S1 was cancelled/],
  [
    "a cancelled bill to go to",
    { toSalesNum: "S2" },
    "INSERT INTO tr_saleshead (salesNum, status) VALUES ('S2', 'void')",
    /^Bill S2 was cancelled/,
  ],
  [
    "dishes that have been paid",
    {},
    "UPDATE tr_saleshead SET paidAmount = 41000",
    /^Rp 41\.000 of this bill has been paid/,
  ],
  [
    "a part-paid bill that joins another one",
    { toSalesNum: "S2", moves: ["l1", "l2"].map((id) => ({ id, qty: 2 })) },
    "UPDATE tr_saleshead SET paidAmount = 1; INSERT INTO tr_saleshead (salesNum) VALUES ('S2')",
    /^Rp 1 of this bill has been paid/,
  ],
  ["an empty line", {}, "UPDATE tr_salesmenu SET qty = 0", /Tidak ada item yang berhasil/],
  [
    "a table that can't be written",
    {},
    "ALTER TABLE tr_kitchenticket RENAME TO elsewhere",
    /tr_kitchenticket/,
  ],
])("%s: nothing moves", async (_name, change, sql, message) => {
  if (sql) await exec(sql);
  const before = await query("SELECT * FROM tr_saleshead");
  await expect(moveSaleItems({ ...REQUEST, ...change })).rejects.toThrow(message);
  expect(await query("SELECT * FROM tr_saleshead")).toEqual(before);
  expect(await readLines("S1")).toHaveLength(2);
  expect(listOutbox()).toEqual([]);
  if (/RENAME/.test(sql)) await exec("ALTER TABLE elsewhere RENAME TO tr_kitchenticket");
});

test("two moves at the same time can't move the same pieces", async () => {
  const move = { ...REQUEST, toSalesNum: "S5", moves: [{ id: "l2", qty: 2 }] };
  const results = await Promise.allSettled([
    moveSaleItems(move),
    moveSaleItems({ ...move, toSalesNum: "S6" }),
  ]);
  expect(results.map(({ status }) => status)).toEqual(["fulfilled", "rejected"]);
  expect(await query("SELECT SUM(qty) AS qty FROM tr_salesmenu")).toEqual([{ qty: 3 }]);
  expect(await query("SELECT SUM(grandTotal) AS total FROM tr_saleshead")).toEqual([
    { total: 104_300 },
  ]);
});
