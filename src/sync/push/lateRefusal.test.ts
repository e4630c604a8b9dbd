/*
 * Plays through what becomes of decisions and kitchen statuses that wait in the outbox while the
 * backend refuses them or its order changes. The tests prepare dropped, failed or held answers,
 * set the status of the backend's order 1201 directly and call `pushAll` once for each attempt.
 * They then compare the backend's order, the entries left in the outbox and `alerts`, which one
 * subscription fills for the whole file. `beforeEach` connects a new backend and empties the
 * outbox and `alerts`, so that tests don't affect each other.
 */
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { isUnsent, keepOnlyItems, listOutbox, whenRestored } from "../../backend/outbox/outbox";
import { dismissAppAlert, subscribeAppAlert } from "../../base/alerts";
import { initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { pullActiveOnlineOrders } from "../../shop/onlineOrders/pullOrders";
import { sendOrderDecision } from "../../shop/onlineOrders/sendOrderDecision";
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
  // The outbox must be restored before it is emptied, or entries restored later could get into the
  // test.
  await Promise.all([initDb(), whenRestored()]);
  keepOnlyItems([]);
  // Emptied in place, because the subscriber above keeps adding to this same array.
  alerts.length = 0;
});
afterEach(() => backend.close());

test.each([
  [
    "was cancelled by somebody else",
    "CANCELLED",
    ["TO-1201 has been cancelled or completed elsewhere."],
  ],
  ["is being cooked already", "IN_PROGRESS", []],
])(
  "after an order was accepted during an outage, the cashier learns if it can no longer be: it %s",
  async (_, status, messages) => {
    const order = (await pullActiveOnlineOrders())?.find(({ serverId }) => serverId === 1201);
    if (!order) throw new Error("There is no order 1201.");
    // The acceptance gets lost on its way, so it has to be sent again by the pushes below.
    backend.answerNext("PUT api/merchant/orders/1201/status", { drop: "before" });
    await sendOrderDecision(order, "Diproses");
    const known = backend.merchant.orders.find(({ id }) => id === 1201);
    if (known) known.status = status;
    // These are HTTP statuses, not the order's. The first push meets a 503, and the other two get
    // the backend's real answer. The cancelled order must still give one message, not one for each
    // push.
    for (const status of [503, undefined, undefined]) {
      if (status) backend.answerNext("PUT api/merchant/orders/1201/status", { status });
      await pushAll();
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    expect(alerts).toEqual(messages);
  },
);

const CANCEL = "POST api/merchant/orders/{id}/cancel";
const LIST = "GET api/merchant/orders/active";

/** Rejects the order 1201 during an outage, so that the backend doesn't get the rejection. */
async function rejectDuringOutage() {
  const order = (await pullActiveOnlineOrders())?.find(({ serverId }) => serverId === 1201);
  const known = backend.merchant.orders.find(({ id }) => id === 1201);
  if (!order || !known) throw new Error("There is no order 1201.");
  backend.answerNext(CANCEL, { drop: "before" });
  await sendOrderDecision(order, "Batal", "Sold out");
  // `order` is what the device has pulled, while `known` is the backend's own object. Setting
  // `known.status` therefore changes what the backend answers.
  return { order, known };
}

// Each row has the order's status before the pushes, its status after them and the alerts. Only
// the pending order gets cancelled. One that is cancelled already needs no message, because the
// cashier's wish is fulfilled.
test.each([
  ["PENDING", "CANCELLED", []],
  ["ACCEPTED", "ACCEPTED", ["TO-1201: Invalid transition: In Progress → Cancelled."]],
  ["READY", "READY", ["TO-1201: Invalid transition: In Progress → Cancelled."]],
  ["CANCELLED", "CANCELLED", []],
  ["COMPLETED", "COMPLETED", ["TO-1201: Server rejected: Order sudah selesai."]],
])(
  "what becomes of an order that was rejected during an outage and is %s in the backend",
  async (status, after, messages) => {
    const { known } = await rejectDuringOutage();
    known.status = status;
    // In the first run, the backend can't say whether the order is still new. In the second one, a
    // proxy refuses the request, which doesn't count.
    backend.answerNext(LIST, { status: 503 });
    await pushAll();
    backend.answerNext(CANCEL, { status: 403, body: "<html>" });
    await pushAll();
    // After the 503 and the 403, the rejection must still be queued, or the third push would have
    // nothing to send.
    if (status === "PENDING") expect(listOutbox().filter(isUnsent)).toHaveLength(1);
    await pushAll();
    expect([known.status, alerts, listOutbox().filter(isUnsent)]).toEqual([after, messages, []]);
  },
);

test("an order that the cashier accepts after all isn't cancelled by the queued rejection", async () => {
  const { order, known } = await rejectDuringOutage();
  // Holding this answer keeps the push waiting halfway, so that the cashier's new decision falls
  // between its request for the active orders and whatever it does next.
  const answer = backend.holdNext(LIST);
  const pushed = pushAll();
  // Without this wait, the order might be accepted before the push has asked for the list, and the
  // test would miss the overlap.
  await answer.arrived;
  await sendOrderDecision(order, "Diproses");
  answer.send();
  await pushed;
  expect([known.status, alerts]).toEqual(["ACCEPTED", []]);
});

test.each([
  ["COMPLETED", []],
  ["CANCELLED", []],
])(
  "no kitchen status stays queued for an order that is %s in the backend",
  async (status, left) => {
    Object.assign(backend.merchant.orders.find(({ id }) => id === 1201) ?? {}, { status });
    queueOrderStatus({ serverId: 1201, status: "Selesai", salesNum: "S-1" });
    await pushAll();
    // Compares the status itself, so an entry in any state other than "terkirim" counts as left
    // over.
    const waiting = listOutbox().filter((item) => item.status !== "terkirim");
    expect(waiting.map(({ payload }) => payload.target)).toEqual(left);
  },
);

test.each(["PENDING", "IN_PROGRESS", "READY"])(
  "the status of an order that was cooked during an outage is sent, if the backend has it as %s",
  async (status) => {
    const order = backend.merchant.orders.find(({ id }) => id === 1201);
    Object.assign(order ?? {}, { status });
    queueOrderStatus({ serverId: 1201, status: "Selesai", salesNum: "S-1" });
    // Queued after the finished status on purpose: a late report of cooking must not take the
    // order back from READY.
    queueOrderStatus({ serverId: 1201, status: "Diproses", isCooking: true, salesNum: "S-1" });
    const { failed } = await pushAll();
    // `failed` must be 0 even if the backend is already at READY, where the queued statuses bring
    // nothing new.
    expect([failed, listOutbox().filter(isUnsent), order?.status]).toEqual([0, [], "READY"]);
  },
);

test("a status stays queued while the backend refuses the one before it", async () => {
  queueOrderStatus({ serverId: 1201, status: "Selesai", salesNum: "S-1" });
  const unpaid = { status: 409, body: { error: "PAYMENT_NOT_COMPLETED" } };
  const tooEarly = { status: 409, body: { error: "INVALID_TRANSITION" } };
  // Four refusals for two entries, so that a further attempt within the same push is refused as
  // well.
  for (const answer of [tooEarly, unpaid, tooEarly, unpaid])
    backend.answerNext("PUT api/merchant/orders/{id}/status", answer);
  await pushAll();
  // The single call above accounts for both entries: a finished order is queued as two statuses,
  // and neither may be dropped.
  expect(listOutbox().filter(isUnsent)).toHaveLength(2);
});
