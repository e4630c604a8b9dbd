import { exec, initDb } from "../../base/db/database";
import { checkVoucherLocally } from "./localVoucherCheck";
import { lookupVoucherCode } from "./lookupVoucherCode";

const refused = { ok: false, amount: 0, minSpend: 0, fromDummy: false, kind: "" };
const accepted = { ...refused, ok: true };

beforeAll(async () => {
  await initDb();
  await exec(`
    INSERT INTO ms_voucher (id, voucherCode, amount, quota, validFrom, validTo, status) VALUES
      ('1', 'hemat10k', 10000.4, 50, '2020-01-01 00:00:00', '2099-12-31 23:59:59', 'Available'),
      ('2', 'LOCKED', 10000, 50, NULL, '', 'locked'),
      ('3', 'USED-UP', 10000, 0, NULL, NULL, 'available'),
      ('4', 'EXPIRED', 10000, 50, NULL, '2020-01-01 00:00:00', 'available'),
      ('5', 'TOO-EARLY', 10000, 50, '2099-01-01 00:00:00', NULL, 'available'),
      ('6', 'WORTHLESS', 0.4, 50, NULL, NULL, 'available'),
      ('7', 'GRATISONGKIR', 8000, 1, NULL, NULL, 'available');
    INSERT INTO ms_promotion
      (id, promoCode, promoType, value, maxAmount, minSpend, validTo, flagActive) VALUES
      ('1', 'LOCKED', 'nominal', 5000, 0, 0, NULL, 1),
      ('2', 'TEN', 'percent', 10, 15000, 0, '', 1),
      ('3', 'TEN-UNCAPPED', 'percent', 10, NULL, 0, NULL, 1),
      ('4', 'TEN-CAPPED-AT-0', 'percent', 10, 0, 0, NULL, 1),
      ('5', 'ALL', 'PERCENT', 150, 900000, 0, NULL, 1),
      ('6', 'MIN50', NULL, 10000, 0, 50000, NULL, 1),
      ('7', 'SENT', 'ongkir', 9000, 0, 0, NULL, 1),
      ('8', 'OFF', 'nominal', 5000, 0, 0, NULL, 0),
      ('9', 'OVER', 'nominal', 5000, 0, 0, '2020-01-01 00:00:00', 1)`);
});

test.each([
  [" Hemat10K ", 1, { ...accepted, amount: 10000 }],
  ["gratisongkir", 20000, { ...accepted, amount: 8000, kind: "Ongkir" }],
  // Only the voucher counts, even though a promotion has the same code.
  ["LOCKED", 20000, refused],
  ["USED-UP", 20000, refused],
  ["EXPIRED", 20000, refused],
  ["TOO-EARLY", 20000, refused],
  ["WORTHLESS", 20000, refused],
  ["TEN", 200000, { ...accepted, amount: 15000, rate: 10, maxAmount: 15000 }],
  ["TEN", 100005, { ...accepted, amount: 10001, rate: 10, maxAmount: 15000 }],
  ["TEN", 4, refused],
  ["TEN-UNCAPPED", 100000, { ...accepted, amount: 10, rate: 10, maxAmount: 10 }],
  ["TEN-CAPPED-AT-0", 100000, refused],
  ["ALL", 80000, { ...accepted, amount: 80000, rate: 100, maxAmount: 900000 }],
  ["MIN50", 49999.5, { ...accepted, amount: 10000, minSpend: 50000 }],
  ["MIN50", 49999, { ...refused, minSpend: 50000 }],
  ["SENT", 1000, { ...accepted, amount: 9000, kind: "Ongkir", maxAmount: 9000 }],
  ["OFF", 20000, refused],
  ["OVER", 20000, refused],
  ["UNKNOWN", 20000, refused],
  ["TEN", 0, refused],
  ["TEN", Number.NaN, refused],
])("checks %s for a bill of %d on this device", async (code, grandTotal, expected) => {
  expect(await checkVoucherLocally(code, grandTotal)).toEqual(expected);
});

test.each([
  [" Hemat10K ", { code: "HEMAT10K", amount: 10000 }],
  ["LOCKED", null],
  ["nothing", null],
  ["TEN", { code: "TEN", amount: 15000, kind: "Member", rate: 10, maxAmount: 15000 }],
  ["TEN-UNCAPPED", { code: "TEN-UNCAPPED", amount: 10, kind: "Member", rate: 10, maxAmount: 10 }],
  ["TEN-CAPPED-AT-0", null],
  ["ALL", { code: "ALL", amount: 900000, kind: "Member", rate: 100, maxAmount: 900000 }],
  ["min50", { code: "MIN50", amount: 10000, kind: "Voucher", minSpend: 50000 }],
  ["SENT", { code: "SENT", amount: 9000, kind: "Ongkir" }],
  ["OVER", null],
])("the code %j puts %j on a bill", async (code, voucher) => {
  expect(await lookupVoucherCode(code)).toEqual(voucher);
});
