import { openShop } from "../../../tests/unit/shop";
import { type Bill, emptyBill, withLines } from "../orders/bill";
import { toNewOrder } from "../orders/handOn";
import { createOpenBill } from "../orders/openBill";
import { listSavedBills } from "../orders/savedBills";
import { storeBill } from "../orders/storeBill";
import { forgetCollected, keepCollected } from "./collected";
import { dropWhenEmptied } from "./deleteOrder";

const tea = { id: "m2", name: "Teh", basePrice: 12_000, qty: 1 };
const bill: Bill = {
  ...emptyBill({ modes: [] }),
  lines: [tea],
  salesNum: "N1",
  table: "A1",
};
const cash = { id: "c", method: "cash", label: "Tunai", amount: 5000 };

test.each([
  ["kept by the till alone", [true], false, 0],
  ["saved", [false], false, 1],
  ["saved, and kept for a payment then", [false, true], false, 1],
  ["kept with money that was taken", [true], true, 1],
])("an emptied order that is %s, %j, and left leaves …", async (_, stored, hasPaid, left) => {
  await openShop();
  for (const isKeptByTill of stored) await storeBill({ ...toNewOrder(bill), isKeptByTill });
  await forgetCollected("N1");
  if (hasPaid) {
    await keepCollected("N1", { voucher: null, tipChoice: "none", tipText: "", tenders: [cash] });
  }
  const open = createOpenBill(bill);
  const stop = dropWhenEmptied(open);
  open.change((now) => withLines(now, []));
  await jest.advanceTimersByTimeAsync(10);
  // Its guests may still want something else.
  expect(await listSavedBills()).toHaveLength(1);
  open.load(emptyBill({ modes: [] }));
  await jest.advanceTimersByTimeAsync(10);
  expect(await listSavedBills()).toHaveLength(left);
  stop();
});
