import { getDb, initDb, run } from "../../base/db/database";
import { listPayments } from "./salePayments";

const sale = (status: string, grandTotal: number, paidAmount: number) => ({
  status,
  grandTotal,
  paidAmount,
});

test.each([
  ["a pulled sale", sale("paid", 70, 70), 0, [70]],
  ["a pulled sale without a paid amount in its header", sale("paid", 70, 0), 0, [70]],
  ["a pulled sale with a voided dish", sale("paid", 50, 50), -20, [70, -20]],
  ["a pulled sale that was voided as a whole", sale("void", 0, 0), -70, [70, -70]],
  ["a pulled sale that nobody has paid", sale("open", 70, 0), 0, []],
])(
  "lists the payments of %s",
  async (_name, { status, grandTotal, paidAmount }, refund, amounts) => {
    await initDb();
    await run("DELETE FROM tr_saleshead");
    await run("DELETE FROM tr_salespayment");
    await run(
      `INSERT INTO tr_saleshead (salesNum, status, grandTotal, paidAmount, paymentMethod)
     VALUES ('S1', ?, ?, ?, 'CASH_ON_COUNTER')`,
      [status, grandTotal, paidAmount],
    );
    if (refund) {
      await run(
        "INSERT INTO tr_salespayment (id, salesNum, paymentMethod, amount) VALUES ('r', 'S1', 'Refund', ?)",
        [refund],
      );
    }
    const payments = await listPayments("S1", getDb());
    expect(payments.map(({ amount }) => amount)).toEqual(amounts);
    if (payments[0]) expect(payments[0].method).toBe("CASH_ON_COUNTER");
    await run("UPDATE tr_saleshead SET paymentMethod = NULL");
    const unnamed = await listPayments("S1", getDb());
    expect(unnamed.map(({ amount }) => amount)).toEqual(amounts);
  },
);
