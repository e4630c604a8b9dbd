import type { CartLine } from "../sales/cartLine";
import { emptyBill } from "./bill";
import { amountDue, moveOn, partAmounts, splitInto, splitShareCtx } from "./billSplit";
import { billTotals } from "./billTotals";
import { toCartDetail, toWholeBill } from "./handOn";
import { getTillSettings } from "./tillSettings";

const lines: CartLine[] = [
  {
    id: "M1",
    name: "Kopi",
    basePrice: 27500,
    qty: 2,
    discount: 1500,
    modifiers: [{ name: "Extra shot", price: 3000 }],
  },
  { id: "M2", name: "Roti", basePrice: 18900, qty: 1 },
  { id: "M3", name: "Teh", basePrice: 9000, qty: 3, voided: true },
];
const bill = {
  ...emptyBill({ modes: [] }),
  lines,
  mode: "GRABFOOD",
  ongkir: 12000,
  voucher: { code: "GRATISONGKIR", amount: 15000 },
};
const settings = { ...getTillSettings(), packaging: { GRABFOOD: 3000 } };
const totals = billTotals(bill, settings);

test("the payment is told what counts, and nothing that was voided", () => {
  expect(toWholeBill(bill, totals)).toEqual({
    items: lines.slice(0, 2),
    total: 89200,
    mode: "GRABFOOD",
    ongkir: 12000,
    ongkirCut: 12000,
    packaging: 3000,
    discount: 1500,
    voucher: bill.voucher,
    service: 3920,
    tax: 7769,
    rounding: -40,
    feeQEL: 3920,
  });
  expect(toCartDetail(bill, totals)).toMatchObject({ items: lines, total: 89200, table: "" });
  expect(totals).toMatchObject({ subtotalGross: 79900, count: 3, voidedCount: 1 });
});

test("a bill that is split evenly has its odd units on the first parts", () => {
  const even = (total: number, count: number) =>
    partAmounts({ ...splitInto(count, lines), mode: "rata" }, lines, total);
  expect(even(10002, 4)).toEqual([2501, 2501, 2500, 2500]);
  expect(even(89200, 3)).toEqual([29734, 29733, 29733]);
});

test("by item the lines go round, and a tap hands one on", () => {
  const items = [1, 2, 3, 4, 5].map((n) => ({
    id: `${n}`,
    name: "",
    basePrice: 10 ** n,
    qty: 1,
  }));
  const split = splitInto(3, items, "item");
  expect(partAmounts(split, items, 0)).toEqual([10010, 100100, 1000]);
  expect(partAmounts(moveOn(split, "3"), items, 0)).toEqual([11010, 100100, 0]);
});

test("a part carries its share of the charges", () => {
  const { service, tax, feeQEL, packaging, rounding } = toWholeBill(bill, totals);
  expect(splitShareCtx({ service, tax, feeQEL, packaging, rounding }, 29734, 89200)).toEqual({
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

test("nobody pays more than is still owed", () => {
  expect(amountDue(44600, 89200, { paidTotal: 74334 })).toBe(14866);
  expect(amountDue(44600, 89200, { paidTotal: 89200 })).toBe(0);
  expect(amountDue(5000, 0, { paidTotal: 0 })).toBe(5000);
});
