import type { DemoBackend } from "../../demo/backend";
import { connectDevice, signIn } from "../../tests/unit/device";
import { keepOnlyItems, whenRestored } from "../backend/outbox/outbox";
import { exec, initDb, query, run } from "../base/db/database";
import { advanceTicketStatus } from "../shop/kitchen/advanceTicket";
import { pullActiveOnlineOrders } from "../shop/onlineOrders/pullOrders";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  await Promise.all([initDb(), whenRestored()]);
  await exec("DELETE FROM tr_saleshead; DELETE FROM tr_kitchenticket");
  keepOnlyItems([]);
});
afterEach(() => backend.close());

const order = { id: 57, orderNumber: "WEB-57", status: "PENDING" };

test("a sale of another branch and server with the same order id doesn't hide a guest's online order", async () => {
  await run(
    "INSERT INTO tr_saleshead (salesNum, branchId, onlineOrderId) VALUES ('TRX-B9-OLD-20250101-0001-0123', 'B9', '57')",
  );
  backend.answerNext("GET api/merchant/orders/active", { body: { data: { orders: [order] } } });
  expect(await pullActiveOnlineOrders()).toHaveLength(1);
});

test.each(["ORDER_CLOSED", "INVALID_TRANSITION"])(
  "the kitchen can advance a ticket whose order the backend calls completed: %s",
  async (error) => {
    await run("INSERT INTO tr_kitchenticket (id, salesNum, status) VALUES ('kt-S1', 'S1', 'Baru')");
    const refusal = { status: 409, body: { error, message: "Order sudah selesai." } };
    backend.answerAlways("PUT api/merchant/orders/{id}/status", refusal);
    const ticket = { id: "kt-S1", no: "S1", salesNum: "S1", status: "Baru", orderId: 1201 };
    await advanceTicketStatus(ticket as never, () => {});
    expect(await query("SELECT status FROM tr_kitchenticket")).toEqual([{ status: "Diproses" }]);
  },
);
