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
  expect(await isRefundUnchanged([{ method: "Tunai", amount: 25_000 }], salesNum)).toBe(true);
  expect(await loadSaleToVoid(salesNum)).toMatchObject({ status: "paid", total: 25_000 });
  await backend.close();
});
