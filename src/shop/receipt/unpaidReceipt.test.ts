import { openShop } from "../../../tests/unit/shop";
import { exec } from "../../base/db/database";
import { createEmptyBill } from "../orders/bill";
import { toUnpaidReceipt } from "../orders/billParams";
import { billTotals } from "../orders/billTotals";
import { getTillSettings } from "../orders/tillSettings";
import { SERVICE_LEGACY } from "../sales/billSettings";
import type { CartLine } from "../sales/cartLine";
import { saveSale } from "../sales/saleWriter";
import { makeReceipt } from "./receipt";
import { RECEIPT_PREFS_DEFAULT } from "./receiptPrefs";
import { toPrintData } from "./receiptPrintData";
import { withPaidAmounts } from "./unpaidReceipt";

const rice: CartLine = { id: "m1", name: "Nasi", basePrice: 83_000, qty: 2 };
const tea: CartLine = { id: "m2", name: "Teh", basePrice: 20_000, qty: 1 };

/** A dish was voided, but its service charge is still part of the sale. */
const sold = {
  salesNum: "S1",
  clientId: "c1",
  method: "cash",
  items: [rice],
  serviceTotal: 9_700,
  grandTotal: 175_700,
};

test.each([
  ["nothing", [], [rice], { total: 175_700 }],
  ["a part", [67_900], [rice], { total: 175_700, rest: 107_800, payments: [{ amount: 67_900 }] }],
  [
    "a part, with tea ordered later,",
    [67_900],
    [rice, tea],
    // The tea is paid separately, but is on the same receipt.
    { total: 196_700, rest: 128_800, payments: [{ amount: 67_900 }] },
  ],
])("the receipt of a bill of which %s is paid shows what is still due", async (...row) => {
  const [, amounts, lines, expected] = row;
  await openShop();
  await saveSale({ ...sold, payments: amounts.map((amount) => ({ method: "cash", amount })) });
  // Simulates a sale that was made by moving dishes.
  if (amounts.length === 0) await exec("UPDATE tr_saleshead SET status = 'open', paidAmount = 0");
  const bill = { ...createEmptyBill({ modes: ["DINE IN"] }), lines, salesNum: "S1" };
  const plain = toUnpaidReceipt(bill, billTotals(bill, getTillSettings()));
  const receipt = makeReceipt(await withPaidAmounts(plain, bill), RECEIPT_PREFS_DEFAULT);
  const printData = toPrintData(receipt, SERVICE_LEGACY);
  expect(printData).toMatchObject({ unpaid: true, ...expected });
  const { subtotal, service = 0, rounding = 0, discount = 0, other = 0 } = printData;
  expect(subtotal + service + rounding + other - discount).toBe(printData.total);
});
