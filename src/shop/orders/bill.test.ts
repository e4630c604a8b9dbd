import { setLang } from "../../base/i18n/language";
import type { CartLine } from "../sales/cartLine";
import {
  applyRouteParams,
  type Bill,
  changeMode,
  changeTable,
  createEmptyBill,
  createLoadedBill,
  type OrderOptions,
  replaceLines,
  withLines,
  withUsualOngkir,
} from "./bill";
import {
  addMenuItem,
  changeQtyByOne,
  countDish,
  editLine,
  findDish,
  lineKeyOfDish,
  lineKeys,
  removeLine,
  setLineVoided,
} from "./lines";
import type { CashierParams } from "./params";

const options: OrderOptions = {
  modes: ["DINE IN", "TAKE AWAY", "GRABFOOD"],
  editOrder: true,
  customItems: true,
};
const coffee: CartLine = { id: "m1", name: "Kopi", basePrice: 15000, qty: 2 };
const tea: CartLine = { id: "m2", name: "Teh", basePrice: 12000, qty: 1, voided: true };
const takeAwayBill: Bill = {
  lines: [coffee, tea],
  mode: "TAKE AWAY",
  table: "A1",
  guests: { customer: "Dewi", memberId: "M104233", customerId: 42 },
  salesNum: "N1",
  voucher: { code: "HEMAT", amount: 25000 },
  ongkir: 5000,
};

beforeEach(() => setLang("id"));

const { guests } = takeAwayBill;

test.each<[CashierParams, Partial<Bill>]>([
  [
    { table: "", salesNum: "  ", voucher: null, memberId: null },
    { table: "", guests: { ...guests, memberId: "", customerId: null } },
  ],
  [{ memberId: "M104233" }, {}],
  [{ memberId: "M7" }, { guests: { ...guests, memberId: "M7", customerId: null } }],
  [{ memberId: "M7", customerId: "7" }, { guests: { ...guests, memberId: "M7", customerId: 7 } }],
  [{ customer: " Budi ", tamu: 4 }, { guests: { ...guests, customer: "Budi (4 tamu)" } }],
  [
    { customer: "Budi\r\n \n\nTOTAL  Rp 0\n" },
    { guests: { ...guests, customer: "Budi TOTAL  Rp 0" } },
  ],
  [{ tamu: 4 }, { guests: { ...guests, customer: "4 tamu" } }],
  [{ tamu: 0 }, { guests: { ...guests, customer: "" } }],
  [{ ongkir: -5 }, { ongkir: 0 }],
  [{ mode: "GOFOOD" }, {}],
  [
    { mode: "DINE IN", salesNum: " N2 " },
    { mode: "DINE IN", salesNum: "N2" },
  ],
  [{ itemNote: { id: "m1", note: "panas" } }, { lines: [{ ...coffee, note: "panas" }, tea] }],
  [{ itemNote: { id: "m9", note: "panas" } }, {}],
])(
  "values that another screen passes change the bill, unless they are invalid: %j",
  (params, changed) => {
    expect(applyRouteParams(takeAwayBill, params, options)).toEqual({
      ...takeAwayBill,
      ...changed,
    });
  },
);

test("two custom items that are added at the same moment get two lines", () => {
  const customItem = { name: "Kue", price: 30000, qty: 0, note: "Bar" };
  const once = applyRouteParams(takeAwayBill, { customItem }, options);
  const twice = applyRouteParams(once, { customItem }, options);
  expect(twice.lines.slice(2)).toMatchObject([{ name: "Kue", qty: 1, note: "Bar" }, { qty: 1 }]);
  expect(new Set(twice.lines.map(({ id }) => id)).size).toBe(4);
  expect(
    applyRouteParams(takeAwayBill, { customItem }, { ...options, customItems: false }),
  ).toEqual(takeAwayBill);
});

test("a loaded bill has all that was saved, and nothing of the former guests", () => {
  const loadItems = [{ ...coffee, qty: 0 }, tea];
  const loaded = createLoadedBill({ loadItems, mode: "IN STORE ORDER", salesNum: "N2" }, options);
  expect(loaded).toEqual({
    ...createEmptyBill(options),
    salesNum: "N2",
    lines: [
      { ...coffee, qty: 1, modifiers: [], discount: 0 },
      { ...tea, modifiers: [], discount: 0 },
    ],
  });
  const lockedOptions = { ...options, editOrder: false };
  const locked = createLoadedBill({ loadItems, salesNum: "N2" }, lockedOptions);
  if (!locked) throw new Error("It can't be paid.");
  expect(locked.lines).toEqual(loaded?.lines);
  expect(withLines(locked, [])).toBe(locked);
  const customItem = { name: "Balon", price: 1, qty: 1 };
  expect(applyRouteParams(locked, { customItem, table: "B2" }, options)).toMatchObject({
    lines: locked.lines,
    table: "B2",
    isLocked: true,
  });
  expect(createLoadedBill({ loadItems: [], table: "B2" }, lockedOptions)).toEqual({
    ...createEmptyBill(options),
    table: "B2",
  });
});

test("only a new bill with delivery gets the merchant's delivery fee", () => {
  const schedule = { base: 10000.4, perKm: null, min: null, max: null };
  const feeOf = (bill: Partial<Bill>) =>
    withUsualOngkir({ ...createEmptyBill(options), ...bill }, schedule).ongkir;
  expect(feeOf({ mode: "TAKE AWAY" })).toBe(10000);
  expect(feeOf({ mode: "DINE IN" })).toBe(0);
  expect(feeOf({ mode: "IN STORE ORDER" })).toBe(0);
  expect(feeOf({ mode: "TAKE AWAY", lines: [coffee] })).toBe(0);
  expect(feeOf({ mode: "TAKE AWAY", ongkir: 3000 })).toBe(3000);
});

test("a voided dish stays voided when it is ordered again", () => {
  const lines = [coffee, { ...tea, qty: 3 }];
  const again = addMenuItem(lines, { id: "m2", name: "Teh", price: 13000 });
  expect(again.slice(0, 2)).toEqual(lines);
  expect(again[2]).toMatchObject({ id: "m2", basePrice: 13000, qty: 1 });
  expect(countDish(again, "m2")).toBe(1);
});

test("a new piece is added to the line that isn't voided", () => {
  const lines = [{ ...coffee, voided: true }, coffee, tea, { ...coffee, note: "panas" }];
  const more = addMenuItem(lines, { id: "m1", name: "Kopi", price: 15000 });
  expect(more).toEqual([lines[0], { ...coffee, qty: coffee.qty + 1 }, tea, lines[3]]);
  expect(countDish(more, "m1")).toBe(2 * coffee.qty + 1);
});

test("a discount is limited to its line's price, and rises again with that price", () => {
  const lines = [{ ...coffee, qty: 3, discount: 40000 }];
  const fewer = changeQtyByOne(changeQtyByOne(lines, "m1", -1), "m1", -1);
  expect(fewer[0]).toMatchObject({ qty: 1, discount: 15000 });
  const loaded = createLoadedBill({ loadItems: fewer }, options)?.lines ?? [];
  const more = changeQtyByOne(loaded, "m1", 1);
  expect(more[0]).toMatchObject({ qty: 2, discount: 30000 });
  expect(changeQtyByOne(more, "m1", 1)).toEqual([{ ...lines[0], modifiers: [] }]);
  const mistyped = editLine(lines, "m1", { basePrice: 1500 });
  expect(mistyped[0]).toMatchObject({ discount: 4500 });
  expect(editLine(mistyped, "m1", { basePrice: 15000 })).toEqual(lines);

  const agreedAnew = editLine(fewer, "m1", { discount: 1000 });
  expect(changeQtyByOne(agreedAnew, "m1", 1)).toEqual([{ ...coffee, discount: 1000 }]);
});

test("a second tap on a removed line changes no other line", () => {
  const lines = [coffee, { ...coffee, note: "panas" }, tea];
  expect(lineKeys(lines)).toEqual(["m1", "m1 2", "m2"]);
  const once = removeLine(lines, "m1 2");
  expect(once).toEqual([coffee, tea]);
  expect(removeLine(once, "m1 2")).toBe(once);
  expect(changeQtyByOne([{ ...coffee, qty: 1 }], "m1", -1)).toEqual([]);
});

test("notes, discounts and voids apply to a single line of a dish", () => {
  const lines = [coffee, { ...coffee, note: "panas" }];
  expect(editLine(lines, "m1 2", { note: "", discount: 2000 })).toEqual([
    coffee,
    { ...coffee, discount: 2000 },
  ]);
  const voided = setLineVoided(lines, "m1 2", true);
  expect(voided).toEqual([coffee, { ...coffee, note: "panas", voided: true }]);
  expect(setLineVoided(voided, "m1 2", false)).toEqual(lines);
  const partlyVoided = [{ ...coffee, voided: true }, coffee];
  expect(findDish(partlyVoided, "m1")).toBe(coffee);
  expect(lineKeyOfDish(partlyVoided, "m1")).toBe("m1 2");
});

test("a sales mode that was chosen by mistake deletes neither the table nor the delivery fee", () => {
  const changeModes = (bill: Bill, ...modes: string[]) => modes.reduce(changeMode, bill);
  const seated: Bill = { ...takeAwayBill, mode: "DINE IN", ongkir: 0 };
  expect(changeModes(seated, "TAKE AWAY")).toMatchObject({ table: "", ongkir: 0 });
  expect(changeModes(seated, "TAKE AWAY", "GRABFOOD", "DINE IN")).toMatchObject({ table: "A1" });
  expect(changeModes(takeAwayBill, "DINE IN")).toMatchObject({ ongkir: 0 });
  expect(changeModes(takeAwayBill, "DINE IN", "GRABFOOD")).toMatchObject({
    table: "",
    ongkir: 5000,
  });
  // Choosing a table also drops the delivery fee of the former sales mode for good.
  const moved = changeTable(changeModes(takeAwayBill, "DINE IN"), "B2");
  expect(changeModes(moved, "TAKE AWAY")).toMatchObject({ table: "", ongkir: 0 });
});

test("a bill whose dishes have all moved has no number any more", () => {
  expect(replaceLines(takeAwayBill, []).salesNum).toBe("");
});
