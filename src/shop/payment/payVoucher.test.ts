import { openShop } from "../../../tests/unit/shop";
import { calculatePayAmounts } from "./calculatePayAmounts";
import { readPayBill } from "./payBill";
import { checkPayVoucher } from "./payVoucher";

test("a voucher that is worth more than the bill doesn't pay the tip", async () => {
  await openShop();
  const items = [{ id: "m1", name: "Kopi", basePrice: 4_000, qty: 1 }];
  const bill = readPayBill({ items, total: 4_000 });
  const check = await checkPayVoucher("ONCE", bill);
  const voucher = check.ok ? check.voucher : null;
  expect(voucher).toMatchObject({ code: "ONCE", amount: 4_000 });
  const state = { voucher, tipChoice: "custom", tipText: "1000", tenders: [] } as const;
  expect(calculatePayAmounts(bill, state, true)).toMatchObject({
    tip: 1_000,
    due: 1_000,
    isCovered: false,
  });
});
