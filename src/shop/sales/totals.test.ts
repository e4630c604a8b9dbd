import { type TotalsInput, type TotalsResult, totals } from "./totals";

const percentVoucher = { code: "HEMAT", amount: 10_000, rate: 10, maxAmount: 10_000 };
const freeDelivery = { code: "GRATISONGKIR", amount: 15_000, minSpend: 50_000 };

test.each<[string, TotalsInput, Partial<TotalsResult>]>([
  [
    "a percentage is cut to its cap, and taken after the discounts of the lines",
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
    "half a step rounds up",
    { gross: 118_050, serviceEnabled: false },
    { total: 118_100, rounding: 50 },
  ],
  [
    "less than half a step rounds down",
    { gross: "118049", serviceEnabled: false },
    { rounding: -49 },
  ],
  [
    "a delivery voucher takes off the delivery fee alone",
    { gross: 60_000, ongkir: 12_000, voucher: freeDelivery },
    { ongkirCut: 12_000, ongkirNet: 0, voucherAmt: 0, subtotal: 60_000, useOngkirCut: true },
  ],
  [
    "so it takes off nothing where there is no delivery",
    { gross: 60_000, voucher: freeDelivery },
    { ongkirCut: 0, voucherAmt: 0, isOngkirVoucher: true, useOngkirCut: false },
  ],
  [
    "in lower case it is a voucher like any other",
    { gross: 60_000, ongkir: 12_000, voucher: { ...freeDelivery, code: "gratisongkir" } },
    { voucherAmt: 15_000, ongkirCut: 0, total: 59_300, rounding: 50 },
  ],
  [
    "a delivery voucher by its kind, with a cap",
    {
      gross: 60_000,
      ongkir: 12_000,
      voucher: { kind: "Ongkir", amount: 15_000, maxAmount: 7_000 },
    },
    { ongkirCut: 7_000, ongkirNet: 5_000, total: 68_000 },
  ],
  [
    "a bill below the voucher's least amount",
    { gross: 49_999, voucher: { amount: 50_000, minSpend: 50_000 } },
    { voucherAmt: 0 },
  ],
  [
    "the least amount counts before the discounts",
    { gross: 50_000, discount: 5_000, voucher: { amount: 50_000, minSpend: 50_000 } },
    { voucherAmt: 45_000, subtotal: 0, total: 0 },
  ],
  [
    "a percentage that stands in the amount",
    { gross: 40_000, voucher: { kind: "Diskon %", amount: 15 } },
    { voucherAmt: 6_000, isPercentVoucher: true },
  ],
  ["more than all of it", { gross: 40_000, voucher: { rate: 150 } }, { voucherAmt: 40_000 }],
  [
    "a cap of nothing",
    { gross: 40_000, voucher: { amount: 5_000, maxAmount: 0 } },
    { voucherAmt: 0 },
  ],
  [
    "discounts above the price",
    { gross: 30_000, discountTotal: 35_000 },
    { discountTotal: 30_000, backstopHit: true, subtotal: 0, total: 0 },
  ],
  [
    "a platform order",
    { gross: 45_000, ongkir: 10_000, qelOrder: true },
    { service: 2_250, feeQEL: 2_250, taxIncl: 4_459, total: 59_500 },
  ],
  [
    "packaging",
    { gross: 80_000, qelOrder: true, packaging: 2_000 },
    { feeQEL: 4_000, bruto: 90_000 },
  ],
  ["a fixed service of nothing", { gross: 1_000, serviceType: "FIXED" }, { service: 0 }],
  [
    "a fixed service",
    { gross: 1_000, serviceType: "FIXED", serviceFixed: 2_500 },
    { bruto: 3_500 },
  ],
  [
    "a bill in dollars",
    { gross: 45, taxRate: 10, roundStep: 1 },
    { service: 2, taxIncl: 4, total: 47, rounding: 0 },
  ],
  ["a tax that can't be", { gross: 111, taxRate: 101 }, { taxRate: 11, taxIncl: 11 }],
  ["a fraction of a percent", { gross: 112_500, taxRate: 12.5 }, { taxIncl: 12_500 }],
  ["a step that can't be", { gross: 1_040, serviceRate: 0, roundStep: 0.3 }, { total: 1_000 }],
  ["nothing at all", {}, { bruto: 0, total: 0, rounding: 0, taxRate: 11 }],
])("%s", (_name, bill, expected) => {
  expect(totals(bill)).toMatchObject(expected);
});
