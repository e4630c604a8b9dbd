import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setTerminal } from "../../session/binding";
import { makeReceipt } from "../receipt/receipt";
import { RECEIPT_PREFS_DEFAULT } from "../receipt/receiptPrefs";
import type { SalePaymentEntry } from "../sales/saleInput";
import { saveSale } from "../sales/saleWriter";
import { planRefunds, planRefundsWithVoucher, sumOfRefunds } from "../voids/refunds";
import { loadSaleToVoid } from "../voids/saleToVoid";
import { planVoid } from "../voids/voidPlan";
import { persistVoid } from "../voids/voidSale";
import { reprintParams } from "./reprint";
import { loadStoredSale } from "./storedHistory";

beforeAll(async () => {
  setLang("en");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await initDb();
});
beforeEach(() =>
  exec(`DELETE FROM ms_member; INSERT INTO ms_member (id, memberName, depositBalance)
    VALUES ('MC1', 'Ayu', 90000)`),
);

const AYU = { method: "deposit", memberId: "MC1" };
const cases: [string, SalePaymentEntry[], number, string[]][] = [
  [
    "cash before a wallet",
    [
      { method: "gopay", amount: 52_500 },
      { method: "cash", amount: 20_000 },
    ],
    45_000,
    ["GoPay 25000", "Tunai 20000"],
  ],
  [
    "other payments before a deposit, which goes to its member",
    [
      { ...AYU, amount: 58_000 },
      { method: "cash", amount: 36_500 },
    ],
    45_000,
    ["Deposit Ayu 8500", "Tunai 36500"],
  ],
  [
    "no money for a voucher",
    [
      { method: "pluxee", amount: 25_000 },
      { method: "cash", amount: 9_000 },
    ],
    28_000,
    ["Pluxee kept 19000", "Tunai 9000"],
  ],
];

test.each(cases)(
  "the refund that is shown before a void is on the receipt afterwards: %s",
  async (_, payments, price, expected) => {
    const total = payments.reduce((sum, { amount }) => sum + amount, 0);
    const dish = (id: string, basePrice: number) => ({ id, name: id, basePrice, qty: 1 });
    const items = [dish("gone", price), dish("left", total - price)];
    const cashAndChange = { cash: total + 500, change: 500 };
    const { salesNum } = await saveSale({
      method: "cash",
      grandTotal: total,
      payments,
      items,
      ...cashAndChange,
    });

    const sale = await loadSaleToVoid(salesNum);
    const pieces = [{ id: "gone", qty: 1 }];
    const refunds = sale ? planRefundsWithVoucher(sale, planVoid(sale, pieces)) : [];
    expect(
      refunds.map(({ method, member, isKept, amount }) =>
        [method, member, isKept && "kept", amount].filter(Boolean).join(" "),
      ),
    ).toEqual(expected);

    await persistVoid(salesNum, pieces, "Cold");
    const listed = await loadStoredSale(salesNum);
    if (!listed) throw new Error("The sale isn't listed.");
    const receipt = makeReceipt(await reprintParams(listed), RECEIPT_PREFS_DEFAULT);
    expect(receipt.refunds.map(({ amount }) => amount)).toEqual(
      refunds.map(({ amount }) => amount),
    );
    const sum = (parts: readonly { amount: number }[]) =>
      parts.reduce((all, { amount }) => all + amount, 0);
    expect(sum(receipt.payments) - sum(receipt.refunds)).toBe(total - price);
    expect(receipt).toMatchObject({ total: total - price, rest: 0 });
  },
);

test("a voucher that was higher than the remaining price stays used and isn't refunded", async () => {
  await exec(`INSERT INTO ms_voucher (id, voucherCode, amount, quota, status)
    VALUES ('1', 'TEMAN50', 50000, 1, 'available')`);
  const dish = (id: string) => ({ id, name: id, basePrice: 30_000, qty: 1 });
  const { salesNum } = await saveSale({
    method: "cash",
    grandTotal: 10_000,
    items: [dish("gone"), dish("left")],
    discountTotal: 50_000,
    voucherAmount: 50_000,
    voucherCode: "TEMAN50",
  });
  const sale = await loadSaleToVoid(salesNum);
  const refunds = sale
    ? planRefundsWithVoucher(sale, planVoid(sale, [{ id: "gone", qty: 1 }]))
    : [];
  expect(refunds).toHaveLength(2);
  expect(sumOfRefunds(refunds)).toBe(10_000);
});

test.each(["compliment", "nonsales"])(
  "a void lists what was paid by %s, but the guests don't get it back",
  async (method) => {
    const { salesNum } = await saveSale({
      method: "cash",
      grandTotal: 115_500,
      payments: [
        { method, amount: 56_700 },
        { method: "cash", amount: 58_800 },
      ],
      items: [{ id: "gone", name: "gone", basePrice: 115_500, qty: 1 }],
    });
    const sale = await loadSaleToVoid(salesNum);
    const refunds = sale ? planRefunds(sale, planVoid(sale)) : [];
    expect(refunds.map(({ amount }) => amount)).toEqual([56_700, 58_800]);
    expect(sumOfRefunds(refunds)).toBe(58_800);
  },
);
