import { openShop } from "../../../tests/unit/shop";
import { listOutbox } from "../../backend/outbox/outbox";
import { query, queryFirst, run } from "../../base/db/database";
import { buildSalePayload } from "./payload";
import type { SaleInput } from "./saleInput";
import { saveSale } from "./saleWriter";

beforeEach(openShop);

const sale = (rest: Partial<SaleInput>): SaleInput => ({
  method: "cash",
  grandTotal: 80000,
  payments: [
    { method: "Deposit Member", amount: 60000 },
    { method: "cash", amount: 20000 },
  ],
  ...rest,
});

const readHead = () => queryFirst("SELECT * FROM tr_saleshead");
const readPayments = () => query("SELECT amount, tendered FROM tr_salespayment");
const readWithdrawals = () =>
  query("SELECT memberId, trxType, amount, balanceAfter FROM tr_memberdeposit");

test("a deposit pays up to its balance, and the backend gets the amount that it paid", async () => {
  const booked = await saveSale(sale({ memberId: "M1" }));
  expect(await readPayments()).toEqual([
    { amount: 50000, tendered: 50000 },
    { amount: 20000, tendered: 20000 },
  ]);
  expect(await readHead()).toMatchObject({ paidAmount: 70000, changeAmount: 0, status: "open" });
  expect(await readWithdrawals()).toEqual([
    { memberId: "M1", trxType: "withdraw", amount: 50000, balanceAfter: 0 },
  ]);
  expect(await queryFirst("SELECT * FROM ms_member WHERE id = 'M1'")).toMatchObject({
    depositBalance: 0,
    syncDate: null,
  });
  expect(buildSalePayload(booked)).toMatchObject({
    total: 80000,
    payments: [
      { method: "Deposit Member", amount: 50000 },
      { method: "Tunai", amount: 20000 },
    ],
  });
  expect(listOutbox().map(({ payload }) => payload)).toMatchObject([
    { kind: "deposit-withdraw", memberId: "M1", nominal: 50000 },
    { table: "tr_memberdeposit", op: "insert" },
  ]);
});

test("an empty deposit pays nothing", async () => {
  await run("UPDATE ms_member SET depositBalance = 0");
  const booked = await saveSale(sale({ memberId: "M1" }));
  expect(await readPayments()).toEqual([{ amount: 20000, tendered: 20000 }]);
  expect(await readHead()).toMatchObject({ paymentMethod: "Tunai", status: "open" });
  expect(await readWithdrawals()).toEqual([]);
  expect(booked.payments).toMatchObject([{ amount: 0 }, { amount: 20000 }]);
});

test("each guest pays from their own deposit", async () => {
  await saveSale(
    sale({
      customerId: 42,
      payments: [
        { method: "deposit", amount: 30000, memberId: "M222222" },
        { method: "deposit", amount: 50000, memberId: "MC42", customerId: 42 },
      ],
    }),
  );
  expect(await readPayments()).toMatchObject([{ amount: 20000 }, { amount: 50000 }]);
  expect(await readWithdrawals()).toMatchObject([
    { memberId: "M222222", amount: 20000, balanceAfter: 0 },
    { memberId: "MC42", amount: 50000, balanceAfter: 50000 },
  ]);
  expect(await readHead()).toMatchObject({ memberId: "MC42", status: "open" });
  expect(await query("SELECT infoKey, infoValue FROM tr_salesinfo")).toEqual([
    { infoKey: "deposit:M222222", infoValue: "20000" },
  ]);
});

test.each([
  ["MC42", "deposit", []],
  ["M1", "deposit", ["MC42"]],
  ["MC42", "deposit", ["MC42", "M1"]],
  ["MC42", "cash", ["MC42"]],
])(
  "the sale belongs to the member %s if it is paid by %s and the members %j aren't stored",
  async (memberId, method, missingMembers) => {
    for (const id of missingMembers) await run("DELETE FROM ms_member WHERE id = ?", [id]);
    await saveSale(sale({ memberId: "M1", customerId: "42", method, payments: [] }));
    expect(await readHead()).toMatchObject({ memberId, customerId: 42 });
  },
);
