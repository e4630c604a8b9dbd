import type { DemoBackend } from "../../../demo/backend";
import type { RouteOrAll } from "../../../demo/faults";
import { type DemoOrder, kitchenStatusOf } from "../../../demo/orders";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { waitUntil } from "../../../tests/unit/stoppedTime";
import { retryTiming } from "../../backend/outbox/failedTries";
import { enqueueSync, isUnsent, keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { countUnsentAsShown } from "../../backend/outbox/unsentItems";
import { initDb, queryFirst, run } from "../../base/db/database";
import { readRecord } from "../../base/reading";
import { moveSaleItems } from "../../shop/moves/moveSaleItems";
import { queueOrderStatus } from "../../shop/orders/reportStatus";
import { appendGroupPayment } from "../../shop/sales/groupPayment";
import type { SaleInput } from "../../shop/sales/saleInput";
import { saveAndQueueSale } from "../../shop/sales/saleWriter";
import { persistPayChangeDb } from "../../shop/voids/changePayment";
import { persistVoid, persistVoidDb } from "../../shop/voids/voidSale";
import { pushAll } from "./push";
import { pushTiming } from "./pushTiming";

Object.assign(pushTiming, { betweenItemsMs: 0, answerMs: 1000 });
retryTiming.betweenTriesMs = 0;

const SALE = "POST api/merchant/orders/pos";
const PAYMENT = "POST api/merchant/orders/pos/payment";
const FINISH = "POST order/finish";
const STATUS = "PUT api/merchant/orders/{id}/status";
const CLOCK_IN = "POST api/merchant/workforce/shifts/clock-in";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  keepOnlyItems([]);
  await initDb();
  const tables = ["saleshead", "salesmenu", "salespayment", "kvoprocessqueue", "shiftlog"];
  for (const table of tables) await run(`DELETE FROM tr_${table}`);
});
afterEach(() => backend.close());

const soto = { id: "custom-1", name: "Soto", basePrice: 45_000, qty: 1 };
/** A dish of the merchant's menu. */
const kopi = () => {
  const { id = 0 } = backend.merchant.catalogue.items.find(({ price }) => price === 28_000) ?? {};
  return { id: String(id), name: "Kopi", basePrice: 28_000, qty: 1 };
};

const sell = (sale: Partial<SaleInput> = {}) =>
  saveAndQueueSale({
    method: "Tunai",
    salesNum: "S1",
    clientId: "c1",
    grandTotal: 73_000,
    items: [soto, kopi()],
    ...sale,
  });
const voidKopi = () => persistVoid("S1", [{ id: kopi().id, qty: 1 }], "Salah input");

const findBackendOrder = () =>
  backend.merchant.orders.find(({ clientId }) => clientId === "c1") as DemoOrder;

const queueStatus = (status: "Diproses" | "Selesai") =>
  queueOrderStatus({ serverId: findBackendOrder().id, salesNum: "S1", status, isCooking: true });

/** The payments that the backend has for the sale, minus the refunds. */
const readBackendPayments = () => {
  const order = findBackendOrder();
  const refunded = order.refunds.reduce((sum, { amount }) => sum + amount, 0);
  return order.payments.map(({ method, amount }) => `${method} ${amount - refunded}`);
};

async function pushEverything(): Promise<void> {
  for (let run = 0; run < 6; run += 1) await pushAll();
  expect(listOutbox().filter((item) => isUnsent(item) && !item.payload.table)).toEqual([]);
}

/** Lets a route fail during this many pushes. */
async function failDuringPushes(route: RouteOrAll, runs = 1): Promise<void> {
  const endFailure = backend.answerAlways(route, { status: 503 });
  for (let run = 0; run < runs; run += 1) await pushAll();
  endFailure();
}

test.each<[string, () => Promise<unknown>, string]>([
  ["a dish is voided", voidKopi, "CASH_ON_COUNTER 45000"],
  ["the payment is corrected to QRIS", () => persistPayChangeDb("S1", "QRIS"), "QRIS 73000"],
])(
  "if %s before the payment could be sent, the backend gets the change after it",
  async (_, change, paid) => {
    await sell();
    await pushAll();
    await change();
    // The backend answers other requests in between, so these attempts count as failures of the
    // payment.
    for (const salesNum of ["S2", "S3", "S4", "S5"]) {
      await sell({ salesNum, clientId: salesNum });
      await failDuringPushes(PAYMENT);
    }
    await pushEverything();
    expect(readBackendPayments()).toEqual([paid]);
  },
);

test("the payment of a sale that was voided offline is sent before the void", async () => {
  await sell();
  await voidKopi();
  await failDuringPushes(FINISH, 3);
  await pushEverything();
  expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 45000"]);
});

test.each([503, 422])(
  "the later of two corrections counts, even if the first one got the answer %i",
  async (status) => {
    await sell();
    await pushEverything();
    const endFailure = backend.answerAlways("*", { drop: "before" });
    await persistPayChangeDb("S1", "QRIS");
    await persistPayChangeDb("S1", "Tunai");
    await new Promise((resolve) => setTimeout(resolve, 50));
    endFailure();
    // Changed rows go to the same route, so they are deleted here.
    await run("DELETE FROM tr_kvoprocessqueue");
    keepOnlyItems(listOutbox().filter(({ payload }) => !payload.table));
    backend.answerNext(FINISH, { status });
    await pushEverything();
    expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 73000"]);
  },
);

test("a payment that the backend can't book is sent once it is corrected to cash", async () => {
  await sell({ method: "Transfer" });
  await pushEverything();
  expect(readBackendPayments()).toEqual([]);
  await persistPayChangeDb("S1", "Tunai");
  await pushEverything();
  expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 73000"]);
});

test("the last guest's payment is sent with the tip and the voucher of the whole bill", async () => {
  const payments = [{ method: "Tunai", amount: 30_000 }];
  const voucher = { voucherCode: "TEMAN15", voucherAmount: 15_000, discountTotal: 15_000 };
  await sell({ grandTotal: 60_000, tipTotal: 2000, payments, ...voucher });
  await pushEverything();
  await appendGroupPayment("S1", {
    method: "Tunai",
    payments: [{ method: "Tunai", amount: 30_000 }],
  });
  await pushEverything();
  const order = backend.merchant.orders.find(({ clientId }) => clientId === "c1");
  expect(order).toMatchObject({
    payments: [{ amount: 60_000, tip: 2000 }],
    voucher: { code: "TEMAN15" },
  });
});

test("an order is paid if the unpaid dishes are voided before the last guest pays", async () => {
  await sell({ payments: [{ method: "Tunai", amount: 45_000 }] });
  await pushEverything();
  await voidKopi();
  await pushEverything();
  expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 45000"]);
});

test("if a dish is voided and all other unpaid dishes are moved, nothing is refunded", async () => {
  const teh = { ...soto, id: "custom-2", name: "Teh", basePrice: 28_000 };
  const payments = [{ method: "Tunai", amount: 45_000 }];
  await sell({ grandTotal: 101_000, items: [soto, kopi(), teh], payments });
  await voidKopi();
  const line = await queryFirst<{ id: string }>(
    "SELECT id FROM tr_salesmenu WHERE menuName = 'Teh'",
  );
  const answer = backend.holdNext("POST order/move-items");
  const moves = [{ id: line?.id ?? "", qty: 1 }];
  const moved = moveSaleItems({ fromSalesNum: "S1", toTableNo: "A2", moves });
  await answer.arrived;
  // The sale is sent while the request for the move is still unanswered.
  await pushAll();
  answer.send();
  await moved;
  await pushEverything();
  expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 45000"]);
});

test("an order is cancelled in the backend when its last dish is voided while guests are still paying", async () => {
  await sell({ payments: [{ method: "Tunai", amount: 45_000 }] });
  await pushEverything();
  const dishes = [soto.id, kopi().id].map((id) => ({ id, qty: 1 }));
  await persistVoid("S1", dishes, "Salah input");
  await pushEverything();
  const order = backend.merchant.orders.find(({ clientId }) => clientId === "c1");
  expect(order?.status).toBe("CANCELLED");
});

test("a bill that is voided in the next shift is sent with its payments, but only once if they are refused", async () => {
  await run("INSERT INTO tr_shiftlog (id, branchId, status) VALUES ('s', 'B001', 'open')");
  await sell({ payments: [{ method: "Tunai", amount: 45_000 }] });
  await run("UPDATE tr_shiftlog SET id = 't'");
  await persistVoidDb("S1", "Salah input");
  backend.answerNext(PAYMENT, { status: 422 });
  await pushEverything();
  const sent = backend.requests.filter(({ path }) => path === "api/merchant/orders/pos/payment");
  expect(sent).toMatchObject([{ body: { amountPaid: 45_000 } }]);
});

test("a void names the backend's order, even if the sale has another number there", async () => {
  await sell();
  await pushEverything();
  const order = backend.merchant.orders.find(({ clientId }) => clientId === "c1");
  Object.assign(order ?? {}, { orderNumber: "S2" });
  await voidKopi();
  await pushEverything();
  expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 45000"]);
});

test("today's orders are sent before older ones, even if they are queued during the push", async () => {
  const yesterday = new Date(Date.now() - 86_400_000).toISOString();
  for (let n = 0; n < 5; n += 1) {
    const id = `old${n}`;
    await sell({ salesNum: id, clientId: id });
  }
  for (const item of listOutbox()) item.createdAt = yesterday;
  backend.requests.length = 0;
  await sell();
  const answer = backend.holdNext(SALE);
  const pushed = pushAll();
  await answer.arrived;
  await sell({ salesNum: "S2", clientId: "c2" });
  answer.send();
  await pushed;
  const sent = backend.requests.map(({ body }) => readRecord(body).clientId);
  expect(sent.slice(0, 3)).toEqual(["c1", "c2", "old0"]);
});

test("an order that is ready during the push ends as ready, although its cooking is still queued", async () => {
  await sell();
  await sell({ salesNum: "S2", clientId: "c2" });
  await pushEverything();
  const orders = backend.merchant.orders.filter(({ source }) => source === "POS");
  const queue = (order: (typeof orders)[number] | undefined, status: "Diproses" | "Selesai") =>
    queueOrderStatus({ serverId: Number(order?.id), salesNum: "", status, isCooking: true });
  for (const order of orders) queue(order, "Diproses");
  const answer = backend.holdNext(STATUS);
  const pushed = pushAll();
  await answer.arrived;
  queue(orders[1], "Selesai");
  answer.send();
  await pushed;
  await pushEverything();
  expect(orders.map(kitchenStatusOf)).toEqual(["IN_PROGRESS", "READY"]);
});

test("the last status, table and working hours count, even if the first ones aren't answered at first", async () => {
  await sell();
  await pushEverything();
  const order = findBackendOrder();
  const { id: serverId } = order;
  for (const status of ["Diproses", "Selesai"] as const) queueStatus(status);
  for (const to of ["A1", "A2"])
    enqueueSync("other", { op: "move-table-kr", serverId, salesNum: "S1", to, at: "" });
  for (const op of ["be-clock-in", "be-clock-out"] as const) enqueueSync("other", { op });
  await failDuringPushes("*");
  for (const route of [STATUS, "POST api/merchant/orders/{id}/move-table", CLOCK_IN] as const)
    backend.answerNext(route, { status: 503 });
  await pushEverything();
  expect([kitchenStatusOf(order), order.tableNumber]).toEqual(["READY", "A2"]);
  const { shifts } = backend.merchant.cashRegister;
  expect(shifts).toEqual([expect.objectContaining({ clockOut: expect.anything() })]);
});

test("an order ends as ready although its first statuses failed for a long time", async () => {
  await sell();
  await pushEverything();
  queueStatus("Diproses");
  for (const salesNum of ["S2", "S3", "S4", "S5"]) {
    await sell({ salesNum, clientId: salesNum });
    await failDuringPushes(STATUS);
  }
  queueStatus("Selesai");
  await pushEverything();
  expect(kitchenStatusOf(findBackendOrder())).toBe("READY");
});

test("an order ends as ready although its first status was refused once", async () => {
  await sell();
  await pushEverything();
  queueStatus("Diproses");
  queueStatus("Selesai");
  backend.answerNext(STATUS, { status: 403 });
  await pushEverything();
  expect(kitchenStatusOf(findBackendOrder())).toBe("READY");
});

test("the statuses of a completed order leave the queue, except one that is refused for another reason", async () => {
  await sell();
  await pushEverything();
  queueStatus("Diproses");
  queueStatus("Selesai");
  backend.answerNext(STATUS, { status: 403 });
  backend.answerAlways(STATUS, { status: 409, body: { code: "ORDER_COMPLETED" } });
  await pushAll();
  const unsent = listOutbox().filter(isUnsent);
  expect(unsent.map(({ payload }) => payload.target)).toEqual(["ACCEPTED"]);
});

test("one push is enough for an order that was cooked before midnight and ready after it", async () => {
  await sell();
  await pushEverything();
  queueStatus("Diproses");
  for (const item of listOutbox()) item.createdAt = new Date(Date.now() - 86_400_000).toISOString();
  queueStatus("Selesai");
  await pushAll();
  expect(kitchenStatusOf(findBackendOrder())).toBe("READY");
});

test("guests who change tables don't wait for the failed report of earlier guests at that table", async () => {
  for (const to of ["A2", "A3"])
    enqueueSync("other", { op: "move-table", from: "A1", to, total: 0, at: "" });
  backend.answerNext("POST order/move-table", { status: 503 });
  await pushAll();
  const unsent = listOutbox().filter(isUnsent);
  expect(unsent.map(({ payload }) => payload.to)).toEqual(["A2"]);
});

test("dishes that are moved twice end at the last table, even if the first move is still queued", async () => {
  await sell({ payments: [{ method: "Tunai", amount: 45_000 }] });
  await pushEverything();
  const moveKopi = async (fromSalesNum: string, toTableNo: string) => {
    const sql = "SELECT id FROM tr_salesmenu WHERE salesNum = ? AND menuName = 'Kopi'";
    const line = await queryFirst<{ id: string }>(sql, [fromSalesNum]);
    const moves = [{ id: line?.id ?? "", qty: 1 }];
    return (await moveSaleItems({ fromSalesNum, toTableNo, moves })).toSalesNum;
  };
  const endFailure = backend.answerAlways("*", { drop: "before" });
  const firstSale = await moveKopi("S1", "A2");
  endFailure();
  await moveKopi(firstSale, "A3");
  await pushEverything();
  const { orders, expected } = backend.merchant;
  const withKopi = [...orders, ...expected].filter(({ source, items }) =>
    items.some(({ menuId }) => source === "POS" && String(menuId) === kopi().id),
  );
  expect(withKopi.map(({ tableNumber }) => tableNumber)).toEqual(["A3"]);
});

test("the later of two corrections counts, even if both were refused for a while", async () => {
  await sell();
  await pushEverything();
  const endFailure = backend.answerAlways(FINISH, { status: 422 });
  await persistPayChangeDb("S1", "QRIS");
  await persistPayChangeDb("S1", "Tunai");
  await new Promise((resolve) => setTimeout(resolve, 50));
  await run("DELETE FROM tr_kvoprocessqueue");
  await pushAll();
  await pushAll();
  endFailure();
  await pushEverything();
  expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 73000"]);
});

test("a refused payment is sent again with the amount that is left after a void", async () => {
  await sell();
  await voidKopi();
  backend.answerNext(PAYMENT, { status: 422 });
  await pushEverything();
  expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 45000"]);
});

test.each<[string, () => Promise<unknown>]>([
  ["one guest", sell],
  [
    "two guests",
    async () => {
      await sell({ payments: [{ method: "Tunai", amount: 45_000 }] });
      const rest = [{ method: "Tunai", amount: 28_000 }];
      await appendGroupPayment("S1", { method: "Tunai", payments: rest });
    },
  ],
])(
  "if a dish is voided after the payment of %s was refused twice, the backend gets the amount that is left",
  async (_, pay) => {
    const endFailure = backend.answerAlways(PAYMENT, { status: 422 });
    await pay();
    for (let run = 0; run < 3; run += 1) await pushAll();
    await voidKopi();
    endFailure();
    await pushEverything();
    expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 45000"]);
  },
);

test("a refused payment that got lost while a dish was voided is sent with the amount that is left", async () => {
  await sell();
  backend.answerNext(PAYMENT, { status: 422 });
  for (let run = 0; run < 2; run += 1) await pushAll();
  const answer = backend.holdNext(FINISH);
  await voidKopi();
  await answer.arrived;
  backend.answerNext(PAYMENT, { drop: "before" });
  await pushAll();
  answer.send();
  await waitUntil(() => listOutbox().every(({ payload }) => payload.action !== "void"));
  await pushEverything();
  expect(readBackendPayments()).toEqual(["CASH_ON_COUNTER 45000"]);
});

test("the number of unsent sales decreases with each order, and is 0 after the last payment", async () => {
  for (const id of ["1", "2", "3", "4"]) await sell({ salesNum: id, clientId: id });
  const seen = [countUnsentAsShown()];
  for (let run = 0; run < 2; run += 1) {
    await pushAll();
    seen.push(countUnsentAsShown());
  }
  expect(seen).toEqual([4, 2, 0]);
});
