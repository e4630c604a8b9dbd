import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { enqueueUntyped } from "../../../tests/unit/queue";
import { keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { initDb, run } from "../../base/db/database";
import { readRecord } from "../../base/reading";
import { pushAll } from "../../sync/push/push";
import { setCashSessionId } from "../drawer/cashSession";
import { takeMemberChanged } from "../members/settleMemberView";
import { buildFinalPayment } from "./buildFinalPayment";
import { readPayBill } from "./payBill";
import { approvePaymentWithPin } from "./pinGate";
import { mirrorSettleToServer } from "./settleMirror";

const PAYMENT = "POST api/merchant/orders/pos/payment";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  keepOnlyItems([]);
  await Promise.all([initDb(), setCashSessionId("9")]);
  await run(
    "INSERT OR REPLACE INTO tr_saleshead (salesNum, onlineOrderId) VALUES ('S', '57'), ('R', '1201'), ('N', NULL)",
  );
});
afterEach(() => backend.close());

const payment = {
  salesNum: "S",
  methodLabel: "EDC BCA",
  amount: 99_999.6,
  tip: 5000,
  voucherCode: "",
  customerId: "0042",
  clientId: "c-1",
  proofUrl: "http://files.example.com/1.jpg",
};

test("a payment is reported in full, and stays queued if the backend doesn't answer", async () => {
  backend.answerNext(PAYMENT, { drop: "before" });
  await mirrorSettleToServer(payment);
  const [{ body, headers }] = backend.requests as [(typeof backend.requests)[number]];
  expect(body).toEqual({
    orderId: 57,
    paymentMethod: "CARD_ON_COUNTER",
    amountPaid: 100_000,
    tipAmount: 5000,
    customerId: 42,
    cashSessionId: 9,
  });
  expect(headers["idempotency-key"]).toBe("c-1");
  const queued = {
    op: "pos-settle",
    serverId: 57,
    method: "CARD_ON_COUNTER",
    amountPaid: 99_999.6,
    tipAmount: 5000,
    customerId: 42,
    cashSessionId: 9,
    clientId: "c-1",
    salesNum: "S",
    at: expect.any(String),
  };
  const listQueued = () => listOutbox().map(({ id, kind, payload }) => ({ id, kind, payload }));
  const item = { id: "pos-settle-group-S", kind: "other", payload: queued };
  expect(listQueued()).toEqual([item]);

  // The backend doesn't know order 57, so it refuses the payment this time.
  await mirrorSettleToServer(payment);
  expect(listQueued()).toEqual([item]);
});

test("a payment isn't sent before earlier changes of its sale", async () => {
  enqueueUntyped("order", { action: "void", salesNum: "S", voidLines: [{ id: "1", qty: 1 }] });
  await mirrorSettleToServer(payment);
  expect(backend.requests).toEqual([]);
  expect(listOutbox()).toHaveLength(2);
});

test("a payment with a supervisor's PIN isn't sent before earlier changes of its sale", async () => {
  const rest = readPayBill({ salesNum: "R", total: 40_000 });
  const payWithPin = () =>
    approvePaymentWithPin(buildFinalPayment(rest, [], "c-2", { method: "qris" }), "111222");
  enqueueUntyped("order", { action: "void", salesNum: "R", voidLines: [{ id: "1", qty: 1 }] });
  expect(await payWithPin()).toMatchObject({ ok: false, reason: "offline" });
  expect(backend.requests).toEqual([]);
  keepOnlyItems([]);
  expect(await payWithPin()).toEqual({ ok: true, isSettled: true });
});

test("a payment with a supervisor's PIN gives the points to the guest who was named before", async () => {
  await run("UPDATE tr_saleshead SET customerId = 101 WHERE salesNum = 'R'");
  const rest = readPayBill({ salesNum: "R", total: 40_000 });
  await approvePaymentWithPin(buildFinalPayment(rest, [], "c-2", { method: "qris" }), "111222");
  expect(backend.requests.at(-1)?.body).toMatchObject({ customerId: 101 });
});

test.each([{ salesNum: "N" }, { methodLabel: "deposit" }])(
  "nothing is sent or queued with %j",
  async (other) => {
    await mirrorSettleToServer({ ...payment, ...other });
    expect([backend.requests, listOutbox()]).toEqual([[], []]);
  },
);

test("if the backend refuses the parts of a payment as invalid, it gets the payment without them, at once or with the push", async () => {
  const parts = ["Tunai", "QRIS"].map((method) => ({ method, amount: 20_000 }));
  const paid = {
    salesNum: "R",
    methodLabel: "QRIS",
    payments: parts,
    amount: 40_000,
    clientId: "c",
  };
  const haveParts = () => backend.requests.map(({ body }) => "payments" in readRecord(body));
  const order = backend.merchant.orders.find(({ id }) => id === 1201);
  const invalid = { status: 400, body: { error: "VALIDATION_ERROR" } };

  backend.answerNext(PAYMENT, invalid);
  backend.answerNext(PAYMENT, { drop: "before" });
  await mirrorSettleToServer(paid);
  expect([haveParts(), order?.paymentStatus]).toEqual([[true, false], "UNPAID"]);

  backend.answerNext(PAYMENT, invalid);
  await pushAll();
  expect([haveParts(), order?.paymentStatus]).toEqual([[true, false, true, false], "PAID"]);
  const keys = backend.requests.map(({ headers }) => headers["idempotency-key"]);
  expect(keys).toEqual(["c", "c", "c", "c"]);
});

test("the caller gets the member's new points and vouchers", async () => {
  const onSettled = jest.fn();
  const member = { customerId: 101, prevPoints: 340, onSettled };
  await mirrorSettleToServer({ ...payment, salesNum: "R", ...member });
  expect(onSettled).toHaveBeenCalledWith(
    expect.objectContaining({
      memberChanged: true,
      member: expect.objectContaining({ pointsBalance: 350 }),
    }),
  );
  expect(await takeMemberChanged("R")).toBe(true);
  expect(listOutbox()).toEqual([]);
});
