import { openShop } from "../../../tests/unit/shop";
import { exec, queryFirst } from "../../base/db/database";
import { saveSale } from "./saleWriter";
import { assertVoucherUsable } from "./vouchers";

beforeEach(openShop);

test.each([
  [" once ", 0, 5000],
  ["TEN", 0, 5000],
  ["BOTH", 99999, 0],
  ["PROMO", 40000, 25000],
  ["PROMO", 39999, 0],
  ["NO-CAP", 0, 10],
  ["CAP-0", 0, 0],
  ["MIDNIGHT", 0, 0],
  ["DAY-END", 0, 1000],
  ["UNKNOWN", 0, 0],
  ["", 0, 0],
])("%j on a bill of %d takes off %d", async (code, spend, amount) => {
  await exec(`
    INSERT INTO ms_voucher (id, voucherCode, amount, quota, status) VALUES
      ('3', 'BOTH', 5000, 0, 'available');
    INSERT INTO ms_promotion (id, promoCode, promoType, value, maxAmount, minSpend, validTo) VALUES
      ('1', 'BOTH', 'nominal', 5000, 0, 0, NULL),
      ('2', 'promo', 'Percent', 10, 25000, 40000, NULL),
      ('3', 'NO-CAP', 'percent', 10, NULL, 0, NULL),
      ('4', 'CAP-0', 'percent', 10, 0, 0, NULL),
      ('5', 'MIDNIGHT', NULL, 1000, 0, 0, '2026-12-22'),
      ('6', 'DAY-END', NULL, 1000, 0, 0, '2026-12-22 23:59:59')`);
  expect(await assertVoucherUsable(code, spend)).toEqual({ ok: amount > 0, amount });
});

test("a code that is on the bill and also used as payment counts once", async () => {
  const payments = [{ method: "voucher", amount: 10_000, voucherCode: " ten" }];
  await saveSale({
    method: "voucher",
    grandTotal: 10_000,
    discountTotal: 5_000,
    voucherCode: "TEN",
    payments,
  });
  const { quota } =
    (await queryFirst("SELECT quota FROM ms_voucher WHERE voucherCode = 'TEN'")) ?? {};
  expect(quota).toBe(9);
});
