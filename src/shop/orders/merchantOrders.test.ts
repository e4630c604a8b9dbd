import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { setServerEnv } from "../../session/server";
import { isPinRequiredRejection, withManagerPin } from "./managerPin";
import {
  cancelMerchantOrder,
  pushOrderStatus,
  refundPosPayment,
  settlePosPayment,
  voidMerchantOrder,
} from "./merchantOrders";

const PAYMENT = "POST api/merchant/orders/pos/payment";
const OWNERS_PIN = "111222";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterEach(() => backend.close());

const findOrder = (id: number) => backend.merchant.orders.find((order) => order.id === id);
const payInCash = (serverId: number, idempotencyKey = "sale-1") =>
  settlePosPayment({ serverId, method: "CASH_ON_COUNTER", amountPaid: 76000, idempotencyKey });

test("a payment whose answer was lost is booked only once", async () => {
  backend.answerNext(PAYMENT, { drop: "after" });
  expect(await payInCash(1201)).toEqual({
    ok: false,
    reason: "offline",
    message: "Offline — change kept on this device.",
  });
  expect(await payInCash(1201)).toEqual({ ok: true, data: { replayed: true } });
  expect(await payInCash(1201, "another key")).toEqual({ ok: true, data: { replayed: true } });
  expect(backend.requests.map(({ status }) => status)).toEqual([undefined, 200, 409]);
  expect(findOrder(1201)?.payments).toMatchObject([{ method: "CASH_ON_COUNTER", amount: 76000 }]);
});

test("a request ends after 8 seconds, and a payment that arrives later still counts", async () => {
  jest.useFakeTimers({ doNotFake: ["setImmediate", "nextTick", "queueMicrotask"] });
  backend.answerNext(PAYMENT, { delayMs: 60_000 });
  const result = payInCash(1201);
  while (!findOrder(1201)?.payments.length) await new Promise(setImmediate);
  jest.advanceTimersByTime(8000);
  jest.useRealTimers();
  expect(await result).toMatchObject({ ok: false, reason: "offline" });
  expect(await payInCash(1201)).toMatchObject({ ok: true, data: { replayed: true } });
});

test("the request has the values of the payment, with whole amounts", async () => {
  const payment = {
    serverId: 57,
    method: "QRIS",
    amountPaid: 25000.5,
    changeAmount: 0,
    tipAmount: 0,
    customerId: "0042",
    pin: " 1234 ",
    cashSessionId: 7.4,
    proofUrl: "http://files.test/y.jpg",
    idempotencyKey: " k1 ",
  };
  await settlePosPayment(payment);
  const [sent] = backend.requests;
  expect(JSON.stringify(sent?.body)).toBe(
    '{"orderId":57,"paymentMethod":"QRIS","amountPaid":25001,"changeAmount":0,' +
      '"customerId":42,"pin":"1234","cashSessionId":7}',
  );
  expect(sent?.headers).toMatchObject({ "idempotency-key": "k1", "x-idempotency-key": "k1" });
});

test("the result has the member's data from the backend", async () => {
  const payment = { serverId: 1202, method: "QRIS", amountPaid: 69000 };
  expect(await settlePosPayment({ ...payment, customerId: 101 })).toEqual({
    ok: true,
    data: {
      replayed: false,
      member: {
        customerId: 101,
        nameMasked: "Dewi A***",
        pointsBalance: 350,
        vouchersValid: 2,
      },
    },
  });
  expect(await settlePosPayment({ ...payment, serverId: 1203, customerId: 999 })).toEqual({
    ok: true,
    data: { replayed: false, memberDropped: "NOT_FOUND" },
  });
});

test.each(["57", 0, 1.5, 2 ** 53])("sends nothing for the order id %p", async (id) => {
  const serverId = id as number;
  const results = await Promise.all([
    settlePosPayment({ serverId, method: "QRIS", amountPaid: 1 }),
    refundPosPayment(serverId),
    cancelMerchantOrder(serverId),
    voidMerchantOrder(serverId),
    pushOrderStatus(serverId, "READY"),
  ]);
  expect(results.every((result) => !result.ok && result.reason === "blocked")).toBe(true);
  expect(backend.requests).toEqual([]);
});

test("each operation sends its idempotency key where the backend expects it", async () => {
  for (const nothing of [0, 0.4, -1, Number.NaN]) {
    expect(await refundPosPayment(57, "Salah", nothing)).toMatchObject({ reason: "blocked" });
  }
  await refundPosPayment(57, "Salah pesan", undefined, " r1 ");
  await cancelMerchantOrder(57);
  await voidMerchantOrder(57);
  await voidMerchantOrder(57);
  const [refund, cancel, ...voids] = backend.requests;
  expect(refund?.body).toEqual({ orderId: 57, reason: "Salah pesan", idempotencyKey: "r1" });
  const keys = [refund, cancel].map((request) => request?.headers["idempotency-key"]);
  expect(keys).toEqual([undefined, undefined]);
  const voidKeys = new Set(voids.map((request) => request.headers["idempotency-key"]));
  expect(voidKeys.size).toBe(2);
  expect(voidKeys).not.toContain(undefined);
});

test("a paid order is voided with the manager's PIN, which is entered once", async () => {
  await payInCash(1201);
  expect(await cancelMerchantOrder(1201)).toMatchObject({ code: "ORDER_ALREADY_PAID" });
  const voidOrder = (pin?: string) => voidMerchantOrder(1201, "Salah pesan", pin);

  const blank = jest.fn(async () => " ");
  const refused = await withManagerPin(voidOrder, isPinRequiredRejection, blank);
  expect(refused).toMatchObject({ reason: "rejected", code: "PIN_REQUIRED" });
  const wrong = jest.fn(async () => "000000");
  expect(await withManagerPin(voidOrder, isPinRequiredRejection, wrong)).toMatchObject({
    code: "SUPERVISOR_PIN_INVALID",
  });
  expect(wrong).toHaveBeenCalledTimes(1);
  const right = async () => OWNERS_PIN;
  expect(await withManagerPin(voidOrder, isPinRequiredRejection, right)).toMatchObject({
    ok: true,
  });
  expect(findOrder(1201)).toMatchObject({ status: "CANCELLED", paymentStatus: "VOIDED" });
});

test("a refund that was refused without a PIN is repeated under the same key", async () => {
  await payInCash(1201);
  const refund = (pin?: string) => refundPosPayment(1201, "Kopi tumpah", 28000, "r1", pin);
  expect(await refund()).toMatchObject({ ok: false, code: "PIN_REQUIRED" });
  expect(await refund(OWNERS_PIN)).toEqual({ ok: true, data: { replayed: false } });
  expect(await refund(OWNERS_PIN)).toEqual({ ok: true, data: { replayed: true } });
  expect(findOrder(1201)).toMatchObject({ refunds: [{ amount: 28000 }], paymentStatus: "PAID" });
});

test.each([
  [409, { error: "X1", message: "Harga $& naik" }, "X1", "Server rejected: Harga $& naik"],
  [422, { error: "X2" }, "X2", "Server rejected: X2"],
  [400, {}, "400", "Server rejected: HTTP 400"],
])(
  "a payment that the backend refuses with %d and %j fails with the backend's message",
  async (status, body, code, message) => {
    backend.answerNext(PAYMENT, { status, body });
    expect(await payInCash(1201)).toEqual({ ok: false, reason: "rejected", code, message });
  },
);

test.each([undefined, null, {}])(
  "a payment that was refunded before counts as refunded, with %j as data",
  async (data) => {
    const body = { name: "Conflict", code: 0, error: "ORDER_ALREADY_REFUNDED", data };
    backend.answerNext("POST api/merchant/orders/pos/refund", { status: 409, body });
    expect(await refundPosPayment(1203)).toEqual({ ok: true, data: { replayed: true } });
  },
);

test("an order gets each status that the backend allows", async () => {
  expect(await pushOrderStatus(1201, " accepted ", { current: "PENDING" })).toEqual({
    ok: true,
    data: { replayed: false },
  });
  expect(findOrder(1201)?.status).toBe("ACCEPTED");
  // If `current` is missing, the backend decides. A refusal doesn't mean that the order already has
  // the status.
  expect(await pushOrderStatus(1201, "SHIPPED")).toMatchObject({ code: "INVALID_TRANSITION" });
  const body = { error: "ORDER_CLOSED" };
  backend.answerNext("PUT api/merchant/orders/{id}/status", { status: 409, body });
  expect(await pushOrderStatus(1201, "IN_PROGRESS")).toMatchObject({ code: "ORDER_CLOSED" });
});

test.each([
  [" ready ", "READY", { ok: true, data: { replayed: true } }],
  [
    "in_progress",
    "ready",
    { code: "INVALID_TRANSITION", message: "Invalid transition: READY → IN_PROGRESS." },
  ],
  [
    "cancelled",
    "ready",
    { code: "INVALID_TARGET", message: "Invalid transition: ready → CANCELLED." },
  ],
  ["eaten", undefined, { code: "INVALID_TARGET", message: "Invalid transition: ? → EATEN." }],
  ["ready", undefined, { reason: "offline" }],
])(
  "without a server, the status %p after %p is only checked",
  async (target, current, expected) => {
    setServerEnv("prod");
    expect(await pushOrderStatus(57, target, { current })).toMatchObject(expected);
    expect(backend.requests).toEqual([]);
  },
);
