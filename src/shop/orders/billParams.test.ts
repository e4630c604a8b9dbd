import type { CartLine } from "../sales/cartLine";
import { createEmptyBill } from "./bill";
import { toBillParams, toCartDetail } from "./billParams";
import { billTotals } from "./billTotals";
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
  ...createEmptyBill({ modes: [] }),
  lines,
  mode: "GRABFOOD",
  ongkir: 12000,
  voucher: { code: "GRATISONGKIR", amount: 15000 },
};
const settings = { ...getTillSettings(), packaging: { GRABFOOD: 3000 } };
const totals = billTotals(bill, settings);

test("the payment screen gets the bill without its voided dishes", () => {
  expect(toBillParams(bill, totals)).toEqual({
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
