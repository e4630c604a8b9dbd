import { connectDevice, signIn } from "../../../tests/unit/device";
import { initDb, run } from "../../base/db/database";
import { tr } from "../../base/i18n/lookup";
import { isQrisPaid, qrisAcquirerKey, qrisPattern, qrisReference } from "./qrisCode";

test.each([
  [50_000, "QRIS-473456", "QRIS GPay"],
  [150_000, "QRIS-173456", "QRIS Nobu"],
  [123_457, "QRIS-987655", "QRIS Tamboru"],
])(
  "the reference code and the QRIS company follow from the amount %d: %s, %s",
  (amount, reference, acquirer) => {
    expect(qrisReference(amount)).toBe(reference);
    expect(tr(qrisAcquirerKey(amount))).toBe(acquirer);
  },
);

test("the picture has three finder squares and a pattern that depends on the amount", () => {
  const pattern = qrisPattern(123_457);
  const dark = pattern.slice(7 * 21, 8 * 21).flatMap((isDark, column) => (isDark ? column : []));
  expect(dark).toEqual([0, 2, 4, 7, 9, 11, 14, 16, 18]);
  expect(pattern.filter(Boolean)).toHaveLength(225);
});

test("a bill only counts as paid if the backend says so of this very bill", async () => {
  await initDb();
  const backend = await connectDevice();
  signIn(backend);
  const salesNum = "TRX-B001-KSR1-20261222-0001-3FA2";
  const sale = { amount: 50_000, clientId: "c-1", salesNum };
  const isPaidBy = (body: unknown, status = 200) => {
    backend.answerNext("POST order/view", { status, body });
    return isQrisPaid(sale, 3);
  };
  expect(await isPaidBy({ data: { status: "paid", client_id: "c-1", salesNum } })).toBe(true);
  expect(await isPaidBy({ status: "PAID" }, 202)).toBe(true);
  // The backend had to give this bill another number.
  const renumbered = salesNum.replace("0001", "0002");
  expect(await isPaidBy({ status: "PAID", clientId: "c-1", salesNum: renumbered })).toBe(true);
  expect(backend.requests[0]?.body).toEqual({
    refCode: "QRIS-473456",
    total: 50_000,
    clientId: "c-1",
  });
  expect(await isPaidBy({ data: { status: "OPEN" } })).toBe(false);
  expect(await isPaidBy({ data: { status: "PAID", clientId: "c-2" } })).toBe(false);
  expect(
    await isPaidBy({ data: { status: "PAID", salesNum: salesNum.replace("0001", "0002") } }),
  ).toBe(false);
  expect(await isPaidBy({ data: { status: "PAID", salesNum: "INV-77" } })).toBe(true);
  expect(await isPaidBy("<html>")).toBeFalsy();

  // A backend that refuses the client id finds the bill by its sales number.
  backend.answerNext("POST order/view", { status: 400, body: { error: "VALIDATION_ERROR" } });
  expect(await isPaidBy({ data: { status: "PAID", salesNum } })).toBe(true);
  expect(backend.requests.at(-1)?.body).toEqual({
    refCode: "QRIS-473456",
    total: 50_000,
    salesNum,
  });

  // The payment of the first guest doesn't count for the second one, who shares the bill.
  await run("INSERT INTO tr_saleshead (salesNum, client_id, grandTotal) VALUES (?, 'c-1', 9)", [
    salesNum,
  ]);
  await run("INSERT INTO tr_salespayment (id, salesNum, amount) VALUES ('p', ?, 5)", [salesNum]);
  expect(await isPaidBy({ data: { status: "PAID", clientId: "c-1" } })).toBe(false);
  expect(await isPaidBy({ data: { status: "PAID", clientId: "c-1-1" } })).toBe(true);
  await backend.close();
});
