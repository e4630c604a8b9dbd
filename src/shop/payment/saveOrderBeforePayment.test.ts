import { openShop } from "../../../tests/unit/shop";
import { createEmptyBill } from "../orders/bill";
import { toBillParams } from "../orders/billParams";
import { billTotals } from "../orders/billTotals";
import { toLoadParams } from "../orders/loadBill";
import type { PayParams } from "../orders/params";
import { listSavedBills } from "../orders/savedBills";
import { getTillSettings } from "../orders/tillSettings";
import type { AppliedVoucher } from "../vouchers/appliedVoucher";
import { readPayBill } from "./payBill";
import { saveOrderBeforePayment } from "./saveOrderBeforePayment";

const coffee = { id: "m1", name: "Kopi", basePrice: 25_000, qty: 2, discount: 5000 };

function order(voucher: AppliedVoucher) {
  const bill = {
    ...createEmptyBill({ modes: [] }),
    lines: [coffee],
    mode: "GOFOOD",
    table: "A3",
    voucher,
    salesNum: "S1",
    ongkir: 12_000,
    guests: { customer: "Ayu", memberId: "MC42", customerId: 42 },
  };
  return { bill, totals: billTotals(bill, getTillSettings()) };
}

const withCodeOnly = ({ voucher, ...params }: PayParams) => ({
  ...params,
  voucherCode: (voucher as AppliedVoucher).code,
});

test.each<[string, AppliedVoucher, (params: PayParams) => PayParams]>([
  ["a percentage voucher", { code: "TEN", amount: 10, kind: "%" }, (params) => params],
  [
    "a percentage voucher that is passed on by its code only",
    { code: "TEN", amount: 10, kind: "%" },
    withCodeOnly,
  ],
  ["a delivery voucher", { code: "KIRIM", amount: 9000, kind: "Ongkir" }, withCodeOnly],
])(
  "an order with %s is opened again as it was before its payment",
  async (_, voucher, changeParams) => {
    await openShop();
    const { bill, totals } = order(voucher);
    await saveOrderBeforePayment(readPayBill(changeParams(toBillParams(bill, totals))));
    const [saved, ...others] = await listSavedBills();
    expect(others).toEqual([]);
    if (!saved) throw new Error("nothing was stored");
    const opened = toLoadParams(saved);
    expect(opened).toMatchObject({
      loadItems: [coffee],
      mode: "GOFOOD",
      table: "A3",
      salesNum: "S1",
      customer: "Ayu",
      memberId: "MC42",
      customerId: 42,
    });
    const again = { ...bill, voucher: opened.voucher ?? null, ongkir: opened.ongkir ?? 0 };
    expect(billTotals(again, getTillSettings()).total).toBe(totals.total);
    expect(saved.total).toBe(totals.total);
  },
);
