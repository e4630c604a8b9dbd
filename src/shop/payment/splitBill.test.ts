import { openShop } from "../../../tests/unit/shop";
import { queryFirst, run } from "../../base/db/database";
import { createEmptyBill } from "../orders/bill";
import { toSplitBillParams } from "../orders/billParams";
import { billTotals } from "../orders/billTotals";
import type { PayParams } from "../orders/params";
import { getTillSettings } from "../orders/tillSettings";
import type { CartLine } from "../sales/cartLine";
import { getGroupPaid } from "../sales/groupPaid";
import { WALLETS } from "../sales/wallets";
import { buildFinalPayment } from "./buildFinalPayment";
import { commitPayment } from "./commitPayment";
import { readPayBill } from "./payBill";
import {
  amountDueOfPart,
  calculateSplitOrder,
  continueSplit,
  findPaidParts,
  findParts,
  moveLineToNextPart,
  offeredMethods,
  partAmounts,
  SPLIT_METHODS,
  type Split,
  shareByItem,
  splitShareCtx,
  startSplit,
  toPartPayParams,
  toSplitOrder,
  toSplittableLines,
} from "./splitBill";
import { shownTabs } from "./tenderChoices";

const settings = getTillSettings();

/** Splits an order with the parameters that the cashier screen passes on. */
function split(lines: CartLine[], count: number, more = {}, storedTotal = 0) {
  const bill = { ...createEmptyBill({ modes: [] }), lines, ongkir: 0, salesNum: "S1", ...more };
  const params = toSplitBillParams(bill, billTotals(bill, settings));
  const items = toSplittableLines(params.items);
  const order = calculateSplitOrder(items, params, settings, storedTotal);
  return { params, order, split: startSplit(count, items, "perItem") };
}

const dish = (id: string, basePrice: number, qty = 1) => ({ id, name: id, basePrice, qty });

const voucher = { code: "HEMAT10", kind: "%", amount: 10, rate: 10, maxAmount: 8000 };
const breakfast = () =>
  split(
    [dish("a", 45_000), dish("b", 18_500, 2), dish("c", 12_345), { ...dish("d", 9), voided: true }],
    3,
    { voucher },
  );

test("each part has its share of discounts and charges", () => {
  const { params, order, split: byItem } = breakfast();
  const shares = shareByItem(order, byItem);
  expect(shares.map(({ voucher: off }) => off)).toEqual([3816, 3137, 1047]);
  expect(shares.map(({ service }) => service)).toEqual([2059, 1693, 565]);
  expect(shares.map(({ rounding }) => rounding)).toEqual([57, 44, -63]);
  expect(partAmounts(order, byItem, "last")).toEqual([43_300, 35_600, 11_800]);
  expect(partAmounts(order, { ...byItem, mode: "rata" }, "last")).toEqual([30_200, 30_200, 30_300]);

  const pay = { total: 35_571, method: "QRIS", salesNum: "S1" } as const;
  const charges = { service: 4317, tax: 8557 };
  expect(toPartPayParams(params, order, pay)).toEqual({
    ...pay,
    ...charges,
    mode: "DINE IN",
    items: order.lines,
    splitGroup: true,
    voucher,
    orderTotal: 90_700,
    discount: 8000,
    orderCharges: { ...charges, rounding: 38 },
  });
  expect(order.lines).toHaveLength(3);
});

test("a part without dishes doesn't pay rounding differences, and a part can be rounded down", () => {
  const { order, split: byItem } = split([dish("a", 333), dish("b", 333), dish("c", 334)], 4);
  expect(order).toMatchObject({ service: 50, rounding: 50, total: 1100 });
  expect(partAmounts(order, byItem, "last")).toEqual([400, 400, 300, 0]);
  expect(
    partAmounts(order, moveLineToNextPart(moveLineToNextPart(byItem, "c"), "c"), "last"),
  ).toEqual([700, 400, 0, 0]);

  const less = split([dish("a", 12_000), dish("b", 24_020)], 2, { ongkir: 10 });
  expect(less.order).toMatchObject({ ongkir: 10, rounding: -31, total: 37_800 });
  expect(shareByItem(less.order, less.split)).toMatchObject([
    { ongkir: 3, rounding: -3, amount: 12_600 },
    { ongkir: 7, rounding: -28, amount: 25_200 },
  ]);
});

test("a bill without packaging doesn't get a packaging fee from its sales mode", () => {
  const bill = { ...createEmptyBill({ modes: [] }), lines: [dish("a", 20_000)] };
  const fees = { ...settings, packaging: { "DINE IN": 3000 } };
  const params = toSplitBillParams(bill, billTotals({ ...bill, packaging: 0 }, fees));
  expect(calculateSplitOrder(toSplittableLines(params.items), params, fees, 0).total).toBe(21_000);
});

test.each([
  ["a payment of exactly its amount", [35_571], false, [false, true, false]],
  ["payments that only add up to its amount", [20_000, 15_571], false, [false, false, false]],
  ["one payment that fits two equal parts", [35_571], false, [false, true, false, false]],
  ["a sale that is paid in full", [90_700], true, [true, true, true]],
])("parts are recognised as paid by %s", (_, visits, fullyPaid, paid) => {
  const amounts = [43_261, 35_571, 11_868, 35_571].slice(0, paid.length);
  expect(findPaidParts(amounts, { visits, fullyPaid })).toEqual(paid);
});

test.each<[string, number, Split["mode"], number[], number[]]>([
  ["the paid amount and the rest", 2, "perItem", [12_600], [12_600, 50_400]],
  [
    "the parts into which it was split, if the payment fits one of them",
    3,
    "perItem",
    [12_600],
    [12_600, 25_200, 25_200],
  ],
  [
    "the rest as one part, if it isn't known which dishes are paid",
    3,
    "perItem",
    [20_000, 12_600],
    [32_600, 0, 30_400],
  ],
  ["equal parts of the rest", 3, "rata", [12_600], [12_600, 25_200, 25_200]],
])("a partly paid bill is split into %s", (_, count, mode, visits, amounts) => {
  const { order } = split([dish("tea", 12_000), dish("coffee", 24_000), dish("cake", 24_000)], 2);
  const paid = { visits, fullyPaid: false };
  const continued = continueSplit(order, startSplit(count, order.lines, mode), paid);
  const isPaid = amounts.map((__, partIndex) => partIndex === 0);
  expect(findParts(order, continued, paid)).toEqual({ amounts, isPaid });
});

test("guests can split the rest of a partly paid bill by dishes or typed amounts", () => {
  const { order } = split([dish("tea", 12_000), dish("coffee", 24_000), dish("cake", 24_000)], 2);
  const continued = continueSplit(order, startSplit(3, order.lines, "perItem"), {
    visits: [20_000],
  });
  const byItem = moveLineToNextPart(moveLineToNextPart(continued, "coffee"), "coffee");
  const read = (...visits: number[]) => findParts(order, byItem, { visits, fullyPaid: false });
  expect(read(20_000).amounts).toEqual([20_000, 25_200, 17_800]);
  expect(read(20_000, 17_800).isPaid).toEqual([true, false, true]);
  const typed = { ...continued, mode: "nominal", typed: ["", "40.000", "3.000"] } as const;
  expect(findParts(order, typed, { visits: [20_000], fullyPaid: false }).amounts).toEqual([
    20_000, 40_000, 3_000,
  ]);
});

test("a guest who has paid gets neither another dish nor another amount when the others change theirs", () => {
  const { order, split: byItem } = breakfast();
  const paid = { visits: [11_800], fullyPaid: false };
  const { amounts, isPaid } = findParts(order, byItem, paid);
  expect([amounts, isPaid]).toEqual([
    [43_300, 35_600, 11_800],
    [false, false, true],
  ]);
  const kept = [undefined, undefined, 11_800];
  const moved = moveLineToNextPart({ ...byItem, kept }, "b", isPaid);
  expect(findParts(order, moved, paid)).toEqual({ amounts: [78_900, 0, 11_800], isPaid });
  expect(moveLineToNextPart(moved, "c", isPaid)).toBe(moved);
  const typed = { ...moved, mode: "nominal", typed: ["11.800", "67.100", "11.800"] } as const;
  expect(findParts(order, typed, paid)).toEqual({ amounts: [11_800, 67_100, 11_800], isPaid });
});

const book = (params: PayParams, clientId: string, cash = 0) =>
  commitPayment(
    buildFinalPayment(
      readPayBill({ ...params, total: (params.total ?? 0) - cash }),
      [{ method: "cash", amount: cash }],
      clientId,
      { method: "qris" },
    ),
  );

test("the first payment saves the whole sale, and the second completes it", async () => {
  await openShop();
  await run(`INSERT INTO ms_promotion (id, promoCode, promoType, value, maxAmount, minSpend, flagActive)
    VALUES ('p1', 'HEMAT10', 'percent', 10, 25000, 50000, 1)`);
  const modifiers = [{ name: "Extra shot", price: 3000 }];
  const promotion = { code: "HEMAT10", amount: 10, kind: "%", maxAmount: 25_000, minSpend: 50_000 };
  const lines = [{ ...dish("a", 27_500, 2), modifiers, discount: 1500 }, dish("b", 18_900)];
  const { params, order, split: byItem } = split(lines, 2, { voucher: promotion });
  const [first = 0, second = 0] = partAmounts(order, byItem, "last");
  expect([first, second]).toEqual([56_200, 17_900]);

  const pay = (total: number, cash?: number) =>
    book(toPartPayParams(params, order, { total, method: "QRIS", salesNum: "S1" }), "c1", cash);
  expect(await pay(first, 20_000)).toMatchObject({ ok: true, isWhole: false });
  expect(await queryFirst("SELECT * FROM tr_saleshead")).toMatchObject({
    subtotal: 78_400,
    discount: 9340,
    voucherAmount: 7840,
    serviceCharge: 3528,
    tax: 6992,
    rounding: 12,
    ongkir: 0,
    grandTotal: 74_100,
    paidAmount: 56_200,
    status: "open",
  });
  const paid = await getGroupPaid("S1");
  expect(paid).toMatchObject({ payCount: 2, visits: [56_200] });
  expect(findPaidParts([first, second], paid)).toEqual([true, false]);
  jest.setSystemTime(Date.now() + 60_000);
  expect(await pay(second)).toMatchObject({ ok: true, isWhole: true });
});

test.each([
  ["first", 100, 10_000, [3400, 3300, 3300]],
  ["last", 100, 100_000, [33_300, 33_300, 33_400]],
  ["last", 1, 59, [20, 20, 19]],
  // After a void, the total may not be a multiple of the rounding step.
  ["first", 100, 72_394, [24_100, 24_100, 24_194]],
] as const)(
  "the part that pays what can't be divided evenly is the %s",
  (odd, step, total, parts) => {
    const bill = toSplitOrder(readPayBill({ total }), step);
    expect(partAmounts(bill, startSplit(3, [], "rata"), odd)).toEqual(parts);
  },
);

test("typed amounts are rounded once they add up to the total", () => {
  const bill = toSplitOrder(readPayBill({ total: 100_000 }), 100);
  const type = (...typed: string[]) =>
    partAmounts(bill, { ...startSplit(3, [], "nominal"), typed }, "last");
  expect(type("64.084", "35.916", "")).toEqual([64_100, 35_900, 0]);
  expect(type("64.084", "35.000", "")).toEqual([64_084, 35_000, 0]);
});

test("a share of 4.50 dollars is paid if the guest has paid the rounded 5 dollars", () => {
  const coffees = [dish("a", 4.5), dish("b", 4.5)];
  const bill = toSplitOrder(readPayBill({ items: coffees, total: 9 }), 1);
  const amounts = partAmounts(bill, startSplit(2, coffees, "perItem"), "last");
  expect(amounts).toEqual([5, 4]);
  const first = readPayBill({ total: amounts[0] ?? 0 }).total;
  expect(findPaidParts(amounts, { visits: [first], fullyPaid: false })).toEqual([true, false]);
});

test("on the preview, the first parts of an evenly split bill pay the odd units", () => {
  const even = (total: number, count: number) =>
    partAmounts(toSplitOrder(readPayBill({ total }), 1), startSplit(count, [], "rata"), "first");
  expect(even(10002, 4)).toEqual([2501, 2501, 2500, 2500]);
  expect(even(89200, 3)).toEqual([29734, 29733, 29733]);
});

test("lines are dealt out to the parts in turn, and a tap gives a line to the next part", () => {
  const items = [1, 2, 3, 4, 5].map((n) => ({
    id: `${n}`,
    name: "",
    basePrice: 10 ** n,
    qty: 1,
  }));
  const split = startSplit(3, items, "perItem");
  const bill = toSplitOrder(readPayBill({ items, total: 111_110 }), 1);
  expect(partAmounts(bill, split, "first")).toEqual([10010, 100100, 1000]);
  expect(partAmounts(bill, moveLineToNextPart(split, "3"), "first")).toEqual([11010, 100100, 0]);
  // The service charge is divided among all parts.
  const params = { items, total: 116_700, service: 5_555, rounding: 35 };
  const charged = toSplitOrder(readPayBill(params), 1);
  const parts = partAmounts(charged, split, "first");
  expect(parts).toEqual([10_513, 105_137, 1050]);
  expect(parts.reduce((sum, part) => sum + part, 0)).toBe(116_700);
});

test("a part can only have a payment method that the pay screen offers", () => {
  expect(offeredMethods(shownTabs(["nontunai"]), [{ id: "ovo" }])).toEqual(["Tunai", "Transfer"]);
  expect(offeredMethods(shownTabs([]), WALLETS)).toEqual([...SPLIT_METHODS]);
});

test("a part has its share of the charges", () => {
  const whole = { service: 3920, tax: 7769, feeQEL: 3920, packaging: 3000, rounding: -40 };
  expect(splitShareCtx(whole, 29734, 89200)).toEqual({
    service: 1307,
    tax: 2590,
    feeQEL: 1307,
    packaging: 1000,
    rounding: -13,
  });
  const charges = { service: 500, tax: 900, rounding: -50 };
  expect(splitShareCtx(charges, 3334, 10000)).toEqual({ service: 167, tax: 300, rounding: -17 });
  expect(splitShareCtx(charges, 3334, 0)).toEqual({});
});

test("nobody pays more than is still due", () => {
  expect(amountDueOfPart(44600, 89200, { paidTotal: 74334 })).toBe(14866);
  expect(amountDueOfPart(44600, 89200, { paidTotal: 89200 })).toBe(0);
  expect(amountDueOfPart(5000, 0, { paidTotal: 0 })).toBe(5000);
});
