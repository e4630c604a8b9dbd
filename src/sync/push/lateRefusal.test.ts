import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnly, listOutbox, whenRestored } from "../../backend/outbox/outbox";
import { dismissAppAlert, subscribeAppAlert } from "../../base/alerts";
import { initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { decideOrder } from "../../shop/onlineOrders/decideOrder";
import { pullServerOrders } from "../../shop/onlineOrders/pullOrders";
import { queueOrderStatus } from "../../shop/orders/reportStatus";
import { pushAll } from "./push";

let backend: DemoBackend;
const alerts: string[] = [];
subscribeAppAlert((alert) => {
  if (!alert) return;
  alerts.push(alert.message);
  dismissAppAlert();
});

beforeEach(async () => {
  setLang("en");
  backend = await connectDevice();
  signIn(backend);
  await Promise.all([initDb(), whenRestored()]);
  keepOnly([]);
  alerts.length = 0;
});
afterEach(() => backend.close());

test.each([
  ["ended elsewhere", "CANCELLED", ["TO-1201 has been cancelled or completed elsewhere."]],
  ["is being cooked already", "IN_PROGRESS", []],
])("an order was accepted during an outage, and %s", async (_, status, said) => {
  const order = (await pullServerOrders())?.find(({ serverId }) => serverId === 1201);
  if (!order) throw new Error("There is no order 1201.");
  backend.answerNext("PUT api/merchant/orders/1201/status", { drop: "before" });
  await decideOrder(order, "Diproses");
  const known = backend.merchant.orders.find(({ id }) => id === 1201);
  if (known) known.status = status;
  for (const status of [undefined, 503, undefined]) {
    const asked = backend.requests.length;
    if (status) backend.answerNext("PUT api/merchant/orders/1201/status", { status });
    await pushAll();
    expect(backend.requests.length).toBeGreaterThan(asked);
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  expect(alerts).toEqual(said);
});

test.each([
  ["COMPLETED", []],
  ["CANCELLED", ["IN_PROGRESS", "READY"]],
])("a kitchen's steps with an order that is %s there", async (status, left) => {
  Object.assign(backend.merchant.orders.find(({ id }) => id === 1201) ?? {}, { status });
  queueOrderStatus({ serverId: 1201, status: "Selesai", salesNum: "S-1" });
  await pushAll();
  const waiting = listOutbox().filter((item) => item.status !== "terkirim");
  expect(waiting.map(({ payload }) => payload.target)).toEqual(left);
});
