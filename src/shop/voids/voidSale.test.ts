import { contentOf, openShop } from "../../../tests/unit/shop";
import { KR_OP_SETTLE } from "../../backend/outbox/entries";
import { listOutbox } from "../../backend/outbox/outbox";
import { exec, query, queryFirst } from "../../base/db/database";
import { loadStoredSale } from "../history/storedHistory";
import { createEmptyBill } from "../orders/bill";
import { createOpenBillStore } from "../orders/createOpenBillStore";
import { getOpenBill, setOpenBill } from "../orders/openBill";
import { listSavedBills } from "../orders/savedBills";
import { storeBill } from "../orders/storeBill";
import { loadSalesByMethod } from "../recap/salesByMethod";
import type { SaleInput } from "../sales/saleInput";
import { saveSale } from "../sales/saleWriter";
import { loadShiftCash } from "../shifts/shiftCash";
import { persistPayChangeDb } from "./changePayment";
import { loadSaleToVoid } from "./saleToVoid";
import { planVoid } from "./voidPlan";
import { persistVoid, persistVoidDb } from "./voidSale";

beforeEach(async () => {
  await openShop();
  await exec(`INSERT INTO ms_table (id, tableNo, status) VALUES ('7', '5', 'terisi');
    INSERT INTO ms_branchmenu (branchId, menuId, qty) VALUES ('B001', 'm2', NULL)`);
});

const items = [
  { id: "m1", name: "Kopi", basePrice: 20_000, qty: 2 },
  { id: "m2", name: "Roti", basePrice: 30_000, qty: 1 },
];
const sell = (rest: Partial<SaleInput>) =>
  saveSale({ method: "Tunai", salesNum: "S1", clientId: "c1", grandTotal: 70_000, items, ...rest });

const readHead = () =>
  queryFirst("SELECT status, subtotal, tax, grandTotal, paidAmount FROM tr_saleshead");
const readStock = () =>
  query("SELECT qty, flagSoldOut AS out FROM ms_branchmenu WHERE menuId LIKE 'm%' ORDER BY menuId");
const readTenders = () =>
  query("SELECT paymentMethod AS method, amount FROM tr_salespayment ORDER BY rowid");
const readBalances = async () =>
  (await query<{ n: number }>("SELECT depositBalance AS n FROM ms_member ORDER BY id")).map(
    ({ n }) => n,
  );
const readTableState = async () => (await queryFirst("SELECT status FROM ms_table"))?.status;

test("a void restores stock, deposits and vouchers, and does so only once", async () => {
  const before = [await readBalances(), await query("SELECT quota, status FROM ms_voucher")];
  await sell({
    memberId: "MC42",
    tableId: "5",
    voucherCode: "ONCE",
    voucherAmount: 5_000,
    payments: [
      { method: "Tunai", amount: 45_000 },
      { method: "Voucher", amount: 5_000, voucherCode: "TEN" },
      { method: "Deposit", amount: 20_000 },
    ],
  });
  expect(await readStock()).toEqual([
    { qty: 0, out: 1 },
    { qty: null, out: 0 },
  ]);
  const both = [persistVoidDb("S1", "Dobel", "9"), persistVoidDb("S1", "Dobel", "9")];
  expect(await Promise.all(both)).toEqual([{ ok: true }, { ok: true, wasVoid: true }]);
  expect(await readHead()).toMatchObject({ status: "void", grandTotal: 0, paidAmount: 0 });
  expect(await readStock()).toEqual([
    { qty: 2, out: 0 },
    { qty: null, out: 0 },
  ]);
  expect([await readBalances(), await query("SELECT quota, status FROM ms_voucher")]).toEqual(
    before,
  );
  expect((await readTenders()).slice(3)).toEqual([{ method: "Refund", amount: -70_000 }]);
  expect(
    await query("SELECT menuId, qty, reasonId, reasonNote, userId FROM tr_cancelmenu"),
  ).toEqual([
    { menuId: "m1", qty: 2, reasonId: "VOID", reasonNote: "Dobel", userId: "9" },
    { menuId: "m2", qty: 1, reasonId: "VOID", reasonNote: "Dobel", userId: "9" },
  ]);
  expect(
    await query("SELECT trxType, amount, balanceAfter FROM tr_memberdeposit ORDER BY rowid"),
  ).toEqual([
    { trxType: "withdraw", amount: 20_000, balanceAfter: 80_000 },
    { trxType: "refund", amount: 20_000, balanceAfter: 100_000 },
  ]);
  expect(await queryFirst("SELECT status FROM tr_kitchenticket")).toEqual({ status: "Batal" });
  // The table stays occupied: other guests may sit there by now.
  expect(await readTableState()).toBe("terisi");
  const credit = { kind: "deposit-refund", memberId: "MC42", nominal: 20_000 };
  expect(listOutbox().filter(({ payload }) => payload.kind === credit.kind)).toMatchObject([
    { payload: credit },
  ]);
});

test("a void that can't be stored completely changes nothing", async () => {
  await sell({ memberId: "M1", method: "Deposit", grandTotal: 40_000 });
  const [content, queued] = [await contentOf(), listOutbox().length];
  await exec(`CREATE TRIGGER refuse BEFORE INSERT ON tr_salespayment
    BEGIN SELECT RAISE(ABORT, 'full'); END`);
  try {
    expect(await persistVoidDb("S1", "Dobel")).toEqual({ ok: false });
    expect(await persistVoid("S1", [{ id: "m1", qty: 1 }], "Dingin")).toEqual({ ok: false });
  } finally {
    await exec("DROP TRIGGER refuse");
  }
  expect(await contentOf()).toEqual(content);
  expect(listOutbox()).toHaveLength(queued);
});

test("dishes are voided one by one, and the last one voids the sale", async () => {
  const [kopi, roti] = items;
  if (!kopi || !roti) throw new Error("no dishes");
  const withExtra = { ...kopi, modifiers: [{ name: "Oat", price: 5_000 }], discount: 2_000 };
  await sell({
    grandTotal: 80_000,
    items: [withExtra, roti],
    serviceTotal: 2_000,
    vatTotal: 7_800,
  });
  expect(await persistVoid("S1", [{ id: "m1", qty: 1 }], "Dingin")).toEqual({ ok: true });
  const left = {
    status: "paid",
    subtotal: 54_000,
    tax: 5_400,
    grandTotal: 56_000,
    paidAmount: 56_000,
  };
  expect(await readHead()).toEqual(left);
  expect(await readTenders()).toMatchObject([
    { amount: 80_000 },
    { method: "Refund", amount: -24_000 },
  ]);
  expect(await queryFirst("SELECT qty, subtotal FROM tr_salesmenuextra")).toEqual({
    qty: 1,
    subtotal: 5_000,
  });
  expect(await query("SELECT menuId, qty, reasonId, reasonNote FROM tr_cancelmenu")).toEqual([
    { menuId: "m1", qty: 1, reasonId: "Dingin", reasonNote: null },
  ]);
  expect(await queryFirst("SELECT status FROM tr_kitchenticket")).toEqual({ status: "Baru" });
  const all = [
    { id: "m1", qty: 1 },
    { id: "m2", qty: 1 },
  ];
  expect(await persistVoid("S1", all, "Dingin")).toEqual({ ok: true });
  expect(await readHead()).toMatchObject({ status: "void", grandTotal: 0, paidAmount: 0 });
  expect((await readTenders()).at(-1)).toEqual({ method: "Refund", amount: -56_000 });
  expect(await queryFirst("SELECT grandTotal, reasonId FROM tr_voidtrail")).toEqual({
    grandTotal: 56_000,
    reasonId: "Dingin",
  });
  expect((await loadShiftCash()).cashSales).toBe(0);
});

test("a dish that staff have marked as sold out stays sold out when a piece is voided", async () => {
  await sell({
    items: [{ id: "m1", name: "Kopi", basePrice: 20_000, qty: 1 }],
    grandTotal: 20_000,
  });
  await exec("UPDATE ms_branchmenu SET flagSoldOut = 1 WHERE menuId = 'm1'");
  await persistVoidDb("S1", "Dobel");
  expect((await readStock())[0]).toEqual({ qty: 2, out: 1 });
});

test("voided dishes can't be voided again", async () => {
  await sell({});
  const order = [{ id: "m1", qty: 2 }];
  expect(await persistVoid("S1", order, "Dingin")).toEqual({ ok: true });
  expect(await persistVoid("S1", order, "Dingin")).toEqual({ ok: false });
  expect(await readTenders()).toHaveLength(2);
});

test("no dish is voided on a sale that another till has voided, and nothing is reported", async () => {
  await sell({});
  await exec("UPDATE tr_saleshead SET status = 'void'");
  const queued = listOutbox().length;
  const sale = await loadSaleToVoid("S1");
  expect(sale && planVoid(sale)).toMatchObject({ removed: 0, refund: 0 });
  expect(await persistVoid("S1", [{ id: "m1", qty: 1 }], "Dingin")).toEqual({ ok: false });
  expect(listOutbox()).toHaveLength(queued);
  expect(await readTenders()).toHaveLength(1);
});

test("each member gets back what they have paid", async () => {
  const payments = [
    { method: "Deposit", amount: 50_000, memberId: "MC42" },
    { method: "Deposit", amount: 20_000, memberId: "M222222" },
  ];
  await sell({ memberId: "MC42", payments });
  expect(await readBalances()).toEqual([50_000, 0, 50_000]);
  await persistVoid("S1", [{ id: "m1", qty: 2 }], "Dingin");
  expect(await readBalances()).toEqual([50_000, 0, 90_000]);
  await persistVoidDb("S1", "Dingin");
  expect(await readBalances()).toEqual([50_000, 20_000, 100_000]);
});

test("if a deposit payment is corrected to cash, the member gets the deposit back, and the drawer counts the cash", async () => {
  await sell({ memberId: "MC42", method: "Deposit" });
  await persistVoid("S1", [{ id: "m2", qty: 1 }], "Dingin");
  expect(await readBalances()).toEqual([50_000, 20_000, 60_000]);
  expect(await persistPayChangeDb("S1", "Tunai")).toEqual({ ok: true });
  expect(await readBalances()).toEqual([50_000, 20_000, 130_000]);
  expect(await readTenders()).toEqual([
    { method: "Tunai", amount: 70_000 },
    { method: "Refund", amount: -30_000 },
  ]);
  expect((await loadShiftCash()).cashSales).toBe(70_000);
  const sale = { salesNum: "S1", grandTotal: 40_000, paymentMethod: "Tunai" };
  expect(await loadSalesByMethod([sale])).toMatchObject([
    { nama: "Tunai", total: 70_000 },
    { nama: "Deposit", total: -30_000 },
  ]);
  await persistVoidDb("S1", "Dobel");
  expect(await readBalances()).toEqual([50_000, 20_000, 130_000]);
  expect((await loadShiftCash()).cashSales).toBe(30_000);
});

test.each([
  [["Tunai", "Tunai"], ["Transfer", "Transfer"], 0],
  [["EDC BCA", "Debit"], ["Tunai", "Tunai"], 70_000],
  [["Tunai", "QRIS"], null, 30_000],
])(
  "payments of one kind are corrected together, payments of several kinds aren't corrected: %j",
  async (paid, now, cash) => {
    const payments = paid.map((method, part) => ({ method, amount: part ? 40_000 : 30_000 }));
    await sell({ payments });
    expect((await loadStoredSale("S1"))?.isMixed).toBe(now ? undefined : true);
    await persistPayChangeDb("S1", now?.[0] ?? "EDC");
    expect((await readTenders()).map(({ method }) => method)).toEqual(now ?? paid);
    expect((await loadShiftCash()).cashSales).toBe(cash);
  },
);

test("a payment that the backend can get only once it is corrected is sent before its correction", async () => {
  await sell({ method: "Transfer" });
  await exec("UPDATE tr_saleshead SET onlineOrderId = '900'");
  await persistPayChangeDb("S1", "Tunai");
  const entries = listOutbox().filter(({ payload }) => !payload.table);
  expect(entries).toMatchObject([
    { payload: { op: KR_OP_SETTLE, method: "CASH_ON_COUNTER" } },
    { payload: { action: "change-payment", method: "Tunai" } },
  ]);
});

test("the void of a partly paid order frees its table, deletes its saved bill and clears the cashier screen", async () => {
  const saved = { title: "5", mode: "DINE IN", items, salesNum: "S1", table: "5" };
  await sell({ tableId: "5", payments: [{ method: "Tunai", amount: 40_000 }] });
  await storeBill(saved);
  const closeBill = setOpenBill(
    createOpenBillStore({
      ...createEmptyBill({ modes: ["DINE IN"] }),
      lines: items,
      salesNum: "S1",
    }),
  );
  expect(await persistVoidDb("S1", "Pergi")).toEqual({ ok: true });
  expect((await readTenders()).at(-1)).toEqual({ method: "Refund", amount: -40_000 });
  expect(await listSavedBills()).toEqual([]);
  expect(await readTableState()).toBe("kosong");
  expect(getOpenBill()).toMatchObject({ lines: [], salesNum: "" });
  closeBill();
});

test("guests who still have to pay aren't charged for a voided dish", async () => {
  const tea = { id: "m3", name: "Teh", basePrice: 10_000, qty: 1 };
  await storeBill({
    title: "5",
    mode: "DINE IN",
    items: [...items, tea],
    salesNum: "S1",
    table: "5",
  });
  await sell({ tableId: "5", payments: [{ method: "Tunai", amount: 30_000 }] });
  const dishesNow = async () =>
    (await listSavedBills()).map((bill) => bill.items.map(({ qty, name }) => `${qty} ${name}`));
  await persistVoid("S1", [{ id: "m1", qty: 1 }], "Dingin");
  expect(await dishesNow()).toEqual([["1 Kopi", "1 Roti", "1 Teh"]]);
  // The rest of the sale is paid. The tea is still due.
  await persistVoid("S1", [{ id: "m1", qty: 1 }], "Dingin");
  expect(await readHead()).toMatchObject({ status: "paid", grandTotal: 30_000 });
  expect(await listSavedBills()).toMatchObject([{ items: [tea], table: "5" }]);
  expect(await readTableState()).toBe("terisi");
});

test("when the last unpaid dish is voided, its service charge is removed too, and the table is free", async () => {
  const payments = [{ method: "Tunai", amount: 31_500 }];
  await sell({ tableId: "5", grandTotal: 73_500, serviceTotal: 3_500, payments });
  await storeBill({ title: "5", mode: "DINE IN", items, salesNum: "S1", table: "5" });
  await persistVoid("S1", [{ id: "m1", qty: 2 }], "Dingin");
  expect(await readHead()).toMatchObject({
    status: "paid",
    grandTotal: 31_500,
    paidAmount: 31_500,
  });
  expect(await queryFirst("SELECT serviceCharge FROM tr_saleshead")).toEqual({
    serviceCharge: 1_500,
  });
  expect(await listSavedBills()).toEqual([]);
  expect(await readTableState()).toBe("kosong");
});

test("dishes of a pulled sale can be voided, and the refund is taken from this drawer", async () => {
  await exec(`INSERT INTO tr_saleshead
      (salesNum, branchId, status, tableNo, salesDate, grandTotal, paidAmount, paymentMethod)
    VALUES ('S1', 'B001', 'paid', '5', '2026-12-22 10:30:00', 70000, 70000, 'Tunai');
    INSERT INTO tr_salesmenu (id, salesNum, menuId, menuName, qty, price, subtotal) VALUES
      ('l1', 'S1', 'm1', 'Kopi', 2, 20000, 40000), ('l2', 'S1', 'm2', 'Roti', 1, 30000, 30000)`);
  expect((await loadShiftCash()).cashSales).toBe(0);
  for (const left of [50_000, 30_000]) {
    expect(await persistVoid("S1", [{ id: "m1", qty: 1 }], "Dingin")).toEqual({ ok: true });
    expect(await readHead()).toMatchObject({ status: "paid", grandTotal: left, paidAmount: left });
    expect((await loadShiftCash()).cashSales).toBe(left - 70_000);
  }
  expect(await loadStoredSale("S1")).toMatchObject({ payment: "Tunai", total: 30_000 });
  await persistVoidDb("S1", "Dobel");
  expect((await readTenders()).map(({ amount }) => amount)).toEqual([-20_000, -20_000, -30_000]);
  expect((await loadShiftCash()).cashSales).toBe(-70_000);
  // The table stays occupied: other guests may sit there by now.
  expect(await readTableState()).toBe("terisi");
});

test("a void or correction of a sale that only the backend has succeeds", async () => {
  expect(await persistVoidDb("SRV-1", "Dobel")).toEqual({ ok: true });
  expect(await persistPayChangeDb("SRV-1", "QRIS")).toEqual({ ok: true });
});
