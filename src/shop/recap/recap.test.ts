import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setCachedTimezone } from "../../base/time/zone";
import { setTerminal } from "../../session/binding";
import { rememberLocalUser } from "../../staff/signIn/localUser";
import { loadSalesFigures } from "../dashboard/salesFigures";
import { loadRecap } from "./loadRecap";

beforeAll(async () => {
  jest.useFakeTimers({ now: Date.parse("2026-12-23T10:00:00Z"), doNotFake: ["nextTick"] });
  setLang("en");
  setCachedTimezone("Asia/Jakarta");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await initDb();
});

test("a cashier who has signed in offline counts as the same cashier", async () => {
  await rememberLocalUser({ id: "2", username: "bima", name: "Bima", branchId: "B001", role: "" });
  await exec(`INSERT INTO tr_saleshead (salesNum, branchId, status, salesDate, grandTotal, cashierName,
      userId) VALUES
    ('N1', 'B001', 'paid', '2026-12-23T02:00:00.000Z', 20000, 'Bima', '2'),
    ('N2', 'B001', 'paid', '2026-12-23T03:00:00.000Z', 30000, 'bima', '2')`);
  const byUser = [{ nama: "Bima", trx: 2, total: 50_000 }];
  expect(await loadRecap("Hari Ini")).toMatchObject({ byUser });
  await exec("DELETE FROM tr_saleshead");
});

test("the discount of another till's sale counts in full, even if some of its charges are missing here", async () => {
  await exec(`
    INSERT INTO tr_saleshead (salesNum, branchId, status, salesDate, grandTotal, discount, voucherAmount, updatedAt)
    VALUES ('P1', 'B001', 'paid', '2026-12-23 09:00:00', 100000, 0, 45000, NULL),
      ('P2', 'B001', 'paid', '2026-12-23 09:00:00', 90000, 15000, 0, NULL),
      ('S1', 'B001', 'paid', '2026-12-23 09:00:00', 50000, 9000, 0, '2026');
    INSERT INTO tr_salesmenu (id, salesNum, menuName, qty, subtotal, discount) VALUES
      ('1', 'P1', 'Soto', 1, 100000, 0), ('2', 'P2', 'Soto', 1, 95000, 5000), ('3', 'S1', 'Soto', 1, 50000, 0)`);
  // The 9,000 were the discount on a dish that was voided later.
  expect((await loadRecap("Hari Ini"))?.charges).toEqual({ discount: 55_000, other: 50_000 });
  await exec("DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu");
});

test("own and pulled sales of a day add up in every list", async () => {
  expect(await loadRecap("Hari Ini")).toBeNull();
  await exec(`
    INSERT INTO ms_posuser (id, username) VALUES ('3', 'sekar');
    INSERT INTO ms_category (id, categoryName) VALUES ('c1', 'Kopi');
    INSERT INTO ms_menu (id, menuName, categoryId) VALUES ('m1', 'Es Kopi Susu', 'c1');
    INSERT INTO tr_saleshead (salesNum, branchId, status, salesDate, grandTotal, paymentMethod,
      salesMode, cashierName, userId, voucherCode, voucherAmount) VALUES
      ('P1', 'B001', 'paid', '2026-12-23 09:00:00', 50000, 'QRIS', 'DINE_IN', NULL, '3', 'HEMAT', 2000),
      ('S1', 'B001', 'paid', '2026-12-23T02:00:00.000Z', 20000, 'Split', 'TAKEAWAY', 'Bima', '2',
        'HEMAT', 5000),
      ('S2', 'B001', 'void', '2026-12-23T02:00:00.000Z', 0, 'Tunai', 'DINE_IN', 'Bima', '2', NULL, 0),
      ('S3', 'B002', 'paid', '2026-12-23T02:00:00.000Z', 900, 'Tunai', 'DINE_IN', 'Ani', '9', NULL, 0),
      ('S4', 'B001', 'paid', '2026-12-22T23:59:59.000Z', 700, 'Tunai', 'DINE_IN', 'Bima', '2', NULL, 0);
    INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount) VALUES
      ('1', 'S1', 'Tunai', 18000), ('2', 'S1', 'QRIS', 5000), ('3', 'S4', 'Tunai', 700),
      ('4', 'S1', 'Refund', -3000), ('5', 'P1', 'Refund', -1000);
    INSERT INTO tr_salesmenu (id, salesNum, menuId, menuName, qty, subtotal) VALUES
      ('1', 'S1', 'm1', 'Es Kopi Susu', 1, 18000), ('2', 'S1', 'Custom-7', 'Balon', 2, 7000),
      ('3', 'P1', 'm1', 'Es Kopi Susu', 2, 36000);
    UPDATE tr_saleshead SET serviceCharge = 1000, rounding = -50 WHERE salesNum = 'S1';
    UPDATE tr_salespayment SET refNo = 'gift' WHERE id = '2';
    INSERT INTO tr_salespayment (id, salesNum, paymentMethod, paymentType, amount)
      VALUES ('6', 'P1', 'Refund', 'Tunai', -2000);
    INSERT INTO tr_salesvoucherusage (id, salesNum, voucherCode, voucherAmount)
      VALUES ('1', 'S1', 'HEMAT ', 5000), ('2', 'S1', 'GIFT', 50000);
    INSERT INTO tr_cancelmenu (id, salesNum, menuName, qty, reasonId, reasonNote, cancelDate) VALUES
      ('1', 'S2', 'Teh', 2, 'VOID', '', '2026-12-23T03:00:00.000Z'),
      ('2', 'S1', 'Soto', 1, 'Dingin', NULL, '2026-12-23T03:00:00.000Z'),
      ('3', 'S2', 'Soto', 1, 'VOID', 'Dobel', '2026-12-23T03:00:00.000Z'),
      ('4', 'S3', 'Bakso', 1, 'VOID', '', '2026-12-23T03:00:00.000Z');
    INSERT INTO tr_branchexpense (id, branchId, amount, expenseDate) VALUES
      ('1', 'B001', -15000, '2026-12-23T03:00:00.000Z'), ('2', 'B001', 900, '2026-12-23T03:00:00.000Z'),
      ('PC-3', 'B001', -1000, '2026-12-23T03:00:00.000Z'),
      ('PC-4', 'B002', -7000, '2026-12-23T03:00:00.000Z');
    INSERT INTO tr_shiftlog (id, branchId, shiftName, clockIn, userId)
      VALUES ('1', 'B001', 'Shift', '2026-12-23T01:05:00.000Z', '3')`);
  expect(await loadRecap("Hari Ini")).toEqual({
    gross: 70_000,
    trx: 2,
    expense: 16_000,
    pettyCash: 1_000,
    byMethod: [
      { nama: "QRIS", trx: 2, total: 57_000 },
      { nama: "Tunai", trx: 1, total: 13_000 },
    ],
    byMenu: [
      { nama: "Es Kopi Susu", qty: 3, total: 54_000 },
      { nama: "Balon", qty: 2, total: 7_000 },
    ],
    customMenu: [{ nama: "Balon", qty: 2, total: 7_000 }],
    byCat: [
      { nama: "Kopi", qty: 3, total: 54_000 },
      { nama: "Other", qty: 2, total: 7_000 },
    ],
    // This device doesn't have all charges of the other till's sale. They don't reduce the
    // discount.
    charges: { service: 1_000, rounding: -50, discount: 7_950, other: 16_000 },
    byMode: [
      { nama: "Dine In", trx: 1, total: 50_000 },
      { nama: "Takeaway", trx: 1, total: 20_000 },
    ],
    byUser: [
      { nama: "sekar", trx: 1, total: 50_000 },
      { nama: "Bima", trx: 1, total: 20_000 },
    ],
    promo: [{ nama: "HEMAT", trx: 2, total: -7_000 }],
    cancelled: [
      { nama: "Soto", qty: 1, alasan: "Dingin" },
      { nama: "Soto", qty: 1, alasan: "Dobel" },
      { nama: "Teh", qty: 2, alasan: "-" },
    ],
    hours: "08:05 - ...",
    shiftLabel: "Shift · Cashier sekar",
  });
  expect(await loadRecap("7 Hari")).toMatchObject({ gross: 70_700, trx: 3 });
  // The chart leaves out a method with more refunds than payments.
  await exec("UPDATE tr_salespayment SET paymentType = 'Deposit' WHERE id = '6'");
  expect((await loadSalesFigures()).payMix).toEqual([
    { m: "QRIS", n: 2, t: 57_000 },
    { m: "Tunai", n: 1, t: 15_000 },
  ]);
});
