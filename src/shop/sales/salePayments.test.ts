import { getDb, initDb, run } from "../../base/db/database";
import { listPayments } from "./salePayments";

const sale = (status: string, grandTotal: number, paidAmount: number) => ({
  status,
  grandTotal,
  paidAmount,
});

test.each([
  ["a pulled sale", sale("paid", 70, 70), 0, [70]],
  ["one whose header tells no payment", sale("paid", 70, 0), 0, [70]],
  ["one of which a dish was voided", sale("paid", 50, 50), -20, [70, -20]],
  ["one that was voided whole", sale("void", 0, 0), -70, [70, -70]],
  ["one that nobody has paid", sale("open", 70, 0), 0, []],
])("the payments of %s", async (_name, { status, grandTotal, paidAmount }, back, amounts) => {
  await initDb();
  await run("DELETE FROM tr_saleshead");
  await run("DELETE FROM tr_salespayment");
  await run(
    `INSERT INTO tr_saleshead (salesNum, status, grandTotal, paidAmount, paymentMethod)
     VALUES ('S1', ?, ?, ?, 'CASH_ON_COUNTER')`,
    [status, grandTotal, paidAmount],
  );
  if (back) {
    await run(
      "INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount) VALUES ('r', 'S1', 'Refund', ?)",
      [back],
    );
  }
  const payments = await listPayments("S1", getDb());
  expect(payments.map(({ amount }) => amount)).toEqual(amounts);
  if (payments[0]) expect(payments[0].method).toBe("CASH_ON_COUNTER");
  await run("UPDATE tr_saleshead SET paymentMethod = NULL");
  const unnamed = await listPayments("S1", getDb());
  expect(unnamed.map(({ amount }) => amount)).toEqual(amounts);
});
