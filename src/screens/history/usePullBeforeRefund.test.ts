import { connectTill } from "../../../tests/unit/device";
import { enqueueUntyped } from "../../../tests/unit/queue";
import { keepOnlyItems } from "../../backend/outbox/outbox";
import { exec, initDb } from "../../base/db/database";
import { loadSaleToVoid } from "../../shop/voids/saleToVoid";
import { isRefundUnchanged } from "./usePullBeforeRefund";

const salesNum = "TRX-B001-K02-20261223-0001-00AB";
const refunded = { id: 1400, orderNumber: salesNum, paymentStatus: "REFUNDED" };
const paid = { id: 1401, orderNumber: salesNum, paymentStatus: "PAID" };
const payment = { op: "pos-settle", serverId: 1400, method: "CASH", amountPaid: 25_000, salesNum };

test.each([
  // The merchant has cancelled an order that was paid online. Then its guests paid at this till.
  ["the backend doesn't have its payment", "1400", [refunded], payment],
  ["a paid order has the same number as the refunded one", null, [refunded, paid], null],
])("a sale can still be refunded if %s", async (_, orderId, data, queued) => {
  const backend = await connectTill();
  await initDb();
  keepOnlyItems([]);
  await exec(`DELETE FROM tr_saleshead;
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, status, grandTotal, paidAmount,
      paymentMethod, onlineOrderId, updatedAt)
    VALUES ('${salesNum}', 'a', 'B001', 'paid', 25000, 25000, 'Tunai', ${orderId}, '2026')`);
  if (queued) enqueueUntyped("other", queued);
  backend.answerAlways("GET main/get-sales", { body: [] });
  backend.answerAlways("GET api/merchant/orders/pos/history", { body: { data } });
  expect(await isRefundUnchanged([{ method: "Tunai", amount: 25_000 }], { salesNum })).toBe(true);
  expect(await loadSaleToVoid(salesNum)).toMatchObject({ status: "paid", total: 25_000 });
  await backend.close();
});

test("a sale can be refunded after a few seconds if the order history never answers", async () => {
  const backend = await connectTill();
  await initDb();
  keepOnlyItems([]);
  await exec(`DELETE FROM tr_saleshead;
    INSERT INTO tr_saleshead (salesNum, client_id, branchId, status, grandTotal, paidAmount, paymentMethod)
    VALUES ('${salesNum}', 'a', 'B001', 'paid', 25000, 25000, 'Tunai')`);
  backend.answerAlways("GET main/get-sales", { body: [] });
  backend.answerAlways("GET api/merchant/orders/pos/history", {
    delayMs: Number.POSITIVE_INFINITY,
  });
  expect(await isRefundUnchanged([{ method: "Tunai", amount: 25_000 }], { salesNum })).toBe(true);
  await backend.close();
});

const dishes = [
  { menuId: "1", name: "Soto", qty: 1, unitPrice: 15_000 },
  { menuId: "2", name: "Teh", qty: 1, unitPrice: 10_000 },
];

const oneLeft = { grandTotal: 15_000, items: dishes.slice(0, 1) };

test.each([
  ["all of a sale", "'2026'", { grandTotal: 25_000, items: dishes }, ["void", 0]],
  ["one dish", "'2026'", oneLeft, ["paid", 15_000]],
  ["one dish", "'2026'", { ...oneLeft, status: "REFUNDED" }, ["paid", 15_000]],
  ["all of its own sale", "NULL", { grandTotal: 25_000, items: dishes }, ["void", 0]],
  ["one dish of its own sale", "NULL", oneLeft, ["paid", 15_000]],
])(
  "if another till has refunded %s, only the rest can be refunded, even if the sales come after the orders",
  async (_, updatedAt, row, expected) => {
    const backend = await connectTill();
    await initDb();
    keepOnlyItems([]);
    await exec(`DELETE FROM tr_saleshead; DELETE FROM tr_salesmenu; DELETE FROM tr_salespayment;
      INSERT INTO tr_saleshead (salesNum, client_id, branchId, status, grandTotal, paidAmount,
        paymentMethod, updatedAt)
      VALUES ('${salesNum}', 'a', 'B001', 'paid', 25000, 25000, 'Tunai', ${updatedAt});
      INSERT INTO tr_salesmenu (id, salesNum, menuId, menuName, qty, price, subtotal) VALUES
        ('l1', '${salesNum}', '1', 'Soto', 1, 15000, 15000),
        ('l2', '${salesNum}', '2', 'Teh', 1, 10000, 10000)`);
    const sale = { salesNum, client_id: "a", paidAmount: 25_000, ...row };
    backend.answerAlways("GET main/get-sales", { body: [sale], delayMs: 300 });
    const order = { ...refunded, totalAmount: 25_000 };
    backend.answerAlways("GET api/merchant/orders/pos/history", { body: { data: [order] } });
    const shown = [{ method: "Tunai", amount: 25_000 }];
    expect(await isRefundUnchanged(shown, { salesNum })).toBe(false);
    const stored = await loadSaleToVoid(salesNum);
    expect([stored?.status, stored?.total]).toEqual(expected);
    await backend.close();
  },
);
