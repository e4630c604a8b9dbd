import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { enqueueUntyped } from "../../../tests/unit/queue";
import { keepOnlyItems, whenRestored } from "../../backend/outbox/outbox";
import { listRefusedPayments } from "../../backend/outbox/unsentItems";
import { initDb } from "../../base/db/database";
import { pushAll } from "./push";
import { pushTiming } from "./pushTiming";

const PAYMENT = "POST api/merchant/orders/pos/payment";

Object.assign(pushTiming, { betweenItemsMs: 0, answerMs: 1000 });

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  await Promise.all([initDb(), whenRestored()]);
  keepOnlyItems([]);
});
afterEach(() => backend.close());

test("a payment for an order that the merchant has cancelled is listed until it is refunded", async () => {
  const order = backend.merchant.orders.find(({ id }) => id === 1201);
  if (!order) throw new Error("There is no order 1201.");
  order.status = "CANCELLED";
  const payment = { op: "pos-settle", serverId: 1201, method: "QRIS", amountPaid: 25_000 };
  enqueueUntyped("other", { ...payment, salesNum: "S1" });
  expect(listRefusedPayments()).toEqual([]);
  await pushAll();
  const refused = [{ salesNum: "S1", amount: 25_000 }];
  expect(listRefusedPayments()).toEqual(refused);

  const endFailure = backend.answerAlways(PAYMENT, { status: 503 });
  await pushAll();
  endFailure();
  expect(listRefusedPayments()).toEqual(refused);

  const dishes = { action: "void", salesNum: "S1", voidLines: [{ id: "1", qty: 1 }] };
  enqueueUntyped("order", dishes);
  expect(listRefusedPayments()).toEqual(refused);
  enqueueUntyped("order", { action: "void", salesNum: "S1" });
  expect(listRefusedPayments()).toEqual([]);
});

test("if the backend refuses a sale, the amount that its guests have paid is listed", async () => {
  backend.answerNext("POST api/merchant/orders/pos", { status: 422 });
  enqueueUntyped("order", {
    salesNum: "S2",
    client_id: "c2",
    method: "Tunai",
    grandTotal: 60_000,
    payments: [{ method: "Tunai", amount: 40_000 }],
    items: [{ menuId: "custom-1", name: "Jus", qty: 1, price: 60_000 }],
  });
  await pushAll();
  expect(listRefusedPayments()).toEqual([{ salesNum: "S2", amount: 40_000 }]);
  await pushAll();
  expect(listRefusedPayments()).toEqual([]);
});
