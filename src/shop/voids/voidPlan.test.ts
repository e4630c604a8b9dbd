import { setJSON } from "../../base/store";
import { refreshTillSettings } from "../orders/tillSettings";
import { ROUNDING_STEP_KEY } from "../posConfig/keys";
import { readCharges } from "../sales/guestsAndCharges";
import { listVoidableDishes, planVoid, type SaleToVoid, type SoldDish } from "./voidPlan";

const line = (id: string, qty: number, subtotal: number, rest: Partial<SoldDish> = {}) => {
  const price = subtotal / qty;
  return { id, menuId: id, menuName: id, qty, price, discount: 0, subtotal, ...rest };
};

const sale = (total: number, lines: SoldDish[], rest: Partial<SaleToVoid> = {}): SaleToVoid => ({
  salesNum: "S1",
  status: "paid",
  branchId: "B001",
  table: "",
  total,
  charges: readCharges({}),
  lines,
  paid: total,
  tenders: [{ method: "Tunai", amount: total }],
  visits: 1,
  voucherCode: "",
  deposits: [],
  ...rest,
});

test("a void reduces the line's extras and discount, but not the charges of a paid bill", () => {
  const lines = [line("M1", 2, 59_500, { discount: 1_500 }), line("M2", 1, 18_900)];
  const plan = planVoid(sale(81_940, lines), [{ id: "M1", qty: 1 }]);
  expect(plan).toMatchObject({ removed: 29_750, newTotal: 52_190, refund: 29_750, isFull: false });
  expect(plan.lines).toMatchObject([
    { taken: 1, qty: 1, discount: 750, subtotal: 29_750 },
    { taken: 0, qty: 1, subtotal: 18_900 },
  ]);
});

test("pieces are voided line by line, and never more than were sold", () => {
  const lines = [
    line("a", 2, 20_000, { menuId: "M1" }),
    line("b", 2, 26_000, { menuId: "M1" }),
    line("c", 1, 5_000, { menuId: null }),
  ];
  expect(listVoidableDishes(lines)).toMatchObject([
    { id: "M1", qty: 4, price: 10_000 },
    { id: "c", qty: 1 },
  ]);
  const qtys = (id: string, qty: number) =>
    planVoid(sale(51_000, lines), [{ id, qty }]).lines.map((each) => each.qty);
  expect(qtys("M1", 3)).toEqual([0, 1, 1]);
  expect(qtys("M1", 9)).toEqual([0, 0, 1]);
  expect(qtys("c", 1)).toEqual([2, 2, 0]);
  const [third] = planVoid(sale(10_000, [line("M1", 3, 10_000)]), [{ id: "M1", qty: 1 }]).lines;
  expect(third?.subtotal).toBe(6_667);
});

test("a sale is void only when its last dish is voided, even if a voucher covers the rest", () => {
  const lines = [line("M1", 1, 60_000), line("M2", 1, 40_000)];
  const first = planVoid(sale(52_500, lines), [{ id: "M1", qty: 1 }]);
  expect(first).toMatchObject({ removed: 52_500, newTotal: 0, refund: 52_500, isFull: false });
  const rest = sale(0, first.lines, { paid: 0 });
  expect(planVoid(rest, [{ id: "M2", qty: 1 }])).toMatchObject({ refund: 0, isFull: true });
});

test.each([
  [
    "if the guests have paid for the other dish",
    13_000,
    13_000,
    0,
    { serviceCharge: 617, rounding: 38 },
  ],
  ["if a part of the other dish is unpaid", 5000, 13_000, 0, { serviceCharge: 617, rounding: 38 }],
  [
    "if the guests have paid more than the other dish costs",
    20_000,
    13_000,
    7000,
    { serviceCharge: 617, rounding: 38 },
  ],
  ["not if the sale is fully paid", 23_500, 13_500, 10_000, {}],
  [
    "except the packaging fee, which the remaining guests still pay",
    5000,
    15_000,
    0,
    { packaging: 2000, rounding: 38 },
    2000,
  ],
])("charges fall with a voided dish: %s", (_, paid, newTotal, refund, money, packaging = 0) => {
  const charges = readCharges({ service: 1117, rounding: 38, packaging });
  const status = paid === 23_500 ? "paid" : "open";
  const lines = [line("M1", 1, 12_345), line("M2", 1, 10_000)];
  const open = sale(23_500 + packaging, lines, { status, charges, paid });
  const plan = planVoid(open, [{ id: "M2", qty: 1 }]);
  expect(plan).toMatchObject({ newTotal, refund, money });
});

test.each([
  ["a voucher has halved the price", 50_000, "M2", "paid", 1000],
  ["a voucher covers the other dish", 50_000, "M1", "paid", 0],
  ["a voucher covers the other dish of a partly paid sale", 50_000, "M1", "open", 0],
  ["the total was only rounded down", 99_960, "M2", "paid", 3000],
])("the tax falls with a voided dish if %s", (_, total, id, status, tax) => {
  const charges = readCharges({ tax: 5000, rounding: total === 99_960 ? -40 : 0 });
  const paid = status === "open" ? 10_000 : total;
  const lines = [line("M1", 1, 60_000), line("M2", 1, 40_000)];
  const plan = planVoid(sale(total, lines, { charges, status, paid }), [{ id, qty: 1 }]);
  expect(plan.money.tax).toBe(tax);
});

test("when the dish of the last of four guests is voided, no rounding difference is due or refunded", () => {
  const charges = readCharges({ service: 3000 });
  const open = { status: "open", charges, paid: 47_400, visits: 3 };
  const plan = planVoid(sale(63_000, [line("M1", 4, 60_000)], open), [{ id: "M1", qty: 1 }]);
  expect(plan).toMatchObject({ newTotal: 47_400, refund: 0 });
});

test.each([
  ["an unpaid dish is still due", 102_000, 80_000, 82_000],
  ["a rounding difference isn't due", 101_000, 80_000, 80_000],
])("if bills are rounded to thousands, %s", async (_, total, paid, newTotal) => {
  await setJSON(ROUNDING_STEP_KEY, { step: 1000 });
  await refreshTillSettings();
  const lines = [line("Nasi", 4, 80_000), line("Soto", 1, 20_000)];
  if (newTotal !== paid) lines.push(line("Teh", 1, 2000));
  const open = sale(total, lines, { status: "open", paid, visits: 4 });
  expect(planVoid(open, [{ id: "Soto", qty: 1 }])).toMatchObject({ newTotal, refund: 0 });
});

const members = [
  { memberId: "MC101", amount: 70_000 },
  { memberId: "MC102", amount: 30_000 },
];

test.each([
  ["the first member's deposit", 100_000, 60_000, [40_000]],
  ["each member's deposit, up to what is still paid from it", 60_000, 0, [30_000, 30_000]],
  ["cash before any deposit", 150_000, 100_000, []],
  ["all deposits with which the sale was paid", 150_000, 0, [70_000, 30_000]],
])("a refund goes to %s", (_, paid, newTotal, amounts) => {
  const lines = [line("M1", 1, paid - newTotal), line("M2", 1, newTotal)];
  const { deposits } = planVoid(sale(paid, lines, { deposits: members }), [{ id: "M1", qty: 1 }]);
  expect(deposits.map(({ amount }) => amount)).toEqual(amounts);
});
