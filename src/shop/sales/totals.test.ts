import { type TotalsInput, type TotalsResult, totals } from "./totals";

const percentVoucher = { code: "HEMAT", amount: 10_000, rate: 10, maxAmount: 10_000 };
const freeDelivery = { code: "GRATISONGKIR", amount: 15_000, minSpend: 50_000 };

test.each<[string, TotalsInput, Partial<TotalsResult>]>([
  [
    "a percentage voucher counts after the discounts of the lines, up to its maximum",
    { gross: 124_950, discount: 2_500, voucher: percentVoucher },
    {
      discountTotal: 2_500,
      voucherAmt: 10_000,
      subtotal: 112_450,
      service: 5_623,
      taxIncl: 11_144,
      bruto: 118_073,
      total: 118_100,
      rounding: 27,
    },
  ],
  [
    "half a rounding step is rounded up",
    { gross: 118_050, serviceEnabled: false },
    { total: 118_100, rounding: 50 },
  ],
  [
    "less than half a rounding step is rounded down",
    { gross: "118049", serviceEnabled: false },
    { rounding: -49 },
  ],
  [
    "a delivery voucher only lowers the delivery fee",
    { gross: 60_000, ongkir: 12_000, voucher: freeDelivery },
    { ongkirCut: 12_000, ongkirNet: 0, voucherAmt: 0, subtotal: 60_000, useOngkirCut: true },
  ],
  [
    "a delivery voucher takes off nothing if there is no delivery fee",
    { gross: 60_000, voucher: freeDelivery },
    { ongkirCut: 0, voucherAmt: 0, isOngkirVoucher: true, useOngkirCut: false },
  ],
  [
    "the delivery voucher's code in small letters is an ordinary voucher",
    { gross: 60_000, ongkir: 12_000, voucher: { ...freeDelivery, code: "gratisongkir" } },
    { voucherAmt: 15_000, ongkirCut: 0, total: 59_300, rounding: 50 },
  ],
  [
    "a delivery voucher is recognised by its kind, and takes off its maximum at most",
    {
      gross: 60_000,
      ongkir: 12_000,
      voucher: { kind: "Ongkir", amount: 15_000, maxAmount: 7_000 },
    },
    { ongkirCut: 7_000, ongkirNet: 5_000, total: 68_000 },
  ],
  [
    "a voucher takes off nothing below its minimum spend",
    { gross: 49_999, voucher: { amount: 50_000, minSpend: 50_000 } },
    { voucherAmt: 0 },
  ],
  [
    "the minimum spend is compared with the price before discounts",
    { gross: 50_000, discount: 5_000, voucher: { amount: 50_000, minSpend: 50_000 } },
    { voucherAmt: 45_000, subtotal: 0, total: 0 },
  ],
  [
    "a percentage voucher without a rate has its percentage in the amount",
    { gross: 40_000, voucher: { kind: "Diskon %", amount: 15 } },
    { voucherAmt: 6_000, isPercentVoucher: true },
  ],
  [
    "a voucher of more than 100 percent takes off the whole price",
    { gross: 40_000, voucher: { rate: 150 } },
    { voucherAmt: 40_000 },
  ],
  [
    "a voucher with a maximum of 0 takes off nothing",
    { gross: 40_000, voucher: { amount: 5_000, maxAmount: 0 } },
    { voucherAmt: 0 },
  ],
  [
    "discounts above the price are cut to the price",
    { gross: 30_000, discountTotal: 35_000 },
    { discountTotal: 30_000, backstopHit: true, subtotal: 0, total: 0 },
  ],
  [
    "a platform order has a platform fee",
    { gross: 45_000, ongkir: 10_000, qelOrder: true },
    { service: 2_250, feeQEL: 2_250, taxIncl: 4_459, total: 59_500 },
  ],
  [
    "packaging is added, and raises no other fee",
    { gross: 80_000, qelOrder: true, packaging: 2_000 },
    { feeQEL: 4_000, bruto: 90_000 },
  ],
  [
    "a fixed service charge is 0 if none is set",
    { gross: 1_000, serviceType: "FIXED" },
    { service: 0 },
  ],
  [
    "a fixed service charge is added",
    { gross: 1_000, serviceType: "FIXED", serviceFixed: 2_500 },
    { bruto: 3_500 },
  ],
  [
    "a bill in dollars is rounded to whole dollars",
    { gross: 45, taxRate: 10, roundStep: 1 },
    { service: 2, taxIncl: 4, total: 47, rounding: 0 },
  ],
  [
    "an impossible tax rate is replaced by the default",
    { gross: 111, taxRate: 101 },
    { taxRate: 11, taxIncl: 11 },
  ],
  ["a tax rate can have a fraction", { gross: 112_500, taxRate: 12.5 }, { taxIncl: 12_500 }],
  [
    "an invalid rounding step is replaced by the default",
    { gross: 1_040, serviceRate: 0, roundStep: 0.3 },
    { total: 1_000 },
  ],
  ["an empty bill costs nothing", {}, { bruto: 0, total: 0, rounding: 0, taxRate: 11 }],
])("%s", (_name, bill, expected) => {
  expect(totals(bill)).toMatchObject(expected);
});
