import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnlyItems, listOutbox, whenRestored } from "../../backend/outbox/outbox";
import { exec, initDb, query, run } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setCachedCurrency } from "../../base/money/currency";
import { getBranchId } from "../../session/binding";
import { saveSession } from "../../session/session";
import { describeDelivery, orderCourier } from "./courier";
import { mapKrActiveToRow, type OnlineOrderRow, readOnlineSale } from "./onlineOrder";
import { matchesOrderFilter, type OrderFilter } from "./orderFilter";
import { qelReceipt, totalsOf } from "./orderTotals";
import { pullActiveOnlineOrders, pullAllNewOrders, pullOnlineSales } from "./pullOrders";
import { onQelStatusChange, sendOrderDecision } from "./sendOrderDecision";

const SALES = "GET main/get-sales";
const FINISH = "POST order/finish";

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  setCachedCurrency("IDR");
  backend = await connectDevice();
  signIn(backend);
  await Promise.all([initDb(), whenRestored()]);
  await exec("DELETE FROM tr_kvoprocessqueue");
  keepOnlyItems([]);
});
afterEach(() => backend.close());

const readSale = (sale: object) => readOnlineSale({ salesNum: "TRX-9", ...sale }) as OnlineOrderRow;
const statusOf = (id: number) => backend.merchant.orders.find((order) => order.id === id)?.status;
const listQueuedSteps = () =>
  listOutbox().map(({ payload: { op, target, action } }) => target ?? action ?? op);

async function pullOrder(id: number): Promise<OnlineOrderRow> {
  const order = (await pullActiveOnlineOrders())?.find(({ serverId }) => serverId === id);
  if (!order) throw new Error(`There is no order ${id}.`);
  return order;
}

test("sales made at a till aren't listed, and everything that may be an online order is", async () => {
  const till = { terminalId: "KMGKSR1" };
  const items = [
    { ...till, salesNum: "S-1", status: "PAID" },
    { ...till, salesNum: "S-2", status: " void" },
    { ...till, salesNum: "S-5" },
    { ...till, salesNum: "S-3", status: "NEW" },
    { salesNum: "S-4", status: "paid" },
    { salesNum: " TRX-9 " },
    { salesNum: " " },
  ];
  backend.answerNext(SALES, { body: { data: { items } } });
  expect((await pullOnlineSales())?.map(({ id }) => id)).toEqual(["S-3", "S-4", "TRX-9"]);
  expect(await pullOnlineSales()).toEqual([]);
});

test("active orders that were made at a till aren't listed", async () => {
  await run(
    "INSERT INTO tr_saleshead (salesNum, onlineOrderId, branchId, createdAt) VALUES ('S-1', '57', ?, ?)",
    [getBranchId(), new Date().toISOString()],
  );
  const orders = [
    { id: 57, orderNumber: "INV-57" },
    { id: 58, orderNumber: "TRX-B001-KMGKSR2-20261222-0007-3FA2" },
    { id: 59, orderNumber: "INV-59" },
  ].map((order) => ({ ...order, status: "PENDING" }));
  backend.answerNext("GET api/merchant/orders/active", { body: { data: { orders } } });
  expect((await pullActiveOnlineOrders())?.map(({ code }) => code)).toEqual(["INV-59"]);
});

test("a list that can't be fetched is null, and no examples are shown instead", async () => {
  backend.answerNext(SALES, { status: 503 });
  expect(await pullOnlineSales()).toBeNull();
  backend.answerNext(SALES, { drop: "before" });
  expect(await pullOnlineSales()).toBeNull();
  backend.answerNext("GET api/merchant/orders/active", { drop: "before" });
  expect(await pullActiveOnlineOrders()).toBeNull();
});

test("new orders are returned only if both lists were fetched, and without a token no request is sent", async () => {
  expect(await pullAllNewOrders()).toHaveLength(1);
  backend.answerNext(SALES, { status: 503 });
  expect(await pullAllNewOrders()).toBeNull();
  saveSession({ userId: "2", username: "bima" });
  const requestCount = backend.requests.length;
  expect(await pullAllNewOrders()).toBeNull();
  expect(backend.requests).toHaveLength(requestCount);
});

test("an active order has its dishes, and the total of the backend", async () => {
  const order = await pullOrder(1201);
  expect(order).toMatchObject({ code: "TO-1201", type: "Ambil Sendiri", status: "Baru" });
  expect(totalsOf(order)).toMatchObject({
    sub: 76000,
    service: 0,
    fee: 0,
    ongkir: 0,
    ppnIncl: 7532,
    rounding: 0,
    grand: 76000,
  });
  expect(qelReceipt(order)).toEqual({
    no: "TO-1201",
    total: 76000,
    customer: "Dewi Anggraini",
    mode: "QEL Order",
    ongkir: 0,
    discount: 0,
    items: [
      { id: "Es Kopi Susu", name: "Es Kopi Susu", basePrice: 24000, qty: 2, note: "Gula sedikit" },
      { id: "Roti Bakar", name: "Roti Bakar", basePrice: 28000, qty: 1 },
    ],
  });
});

test.each([
  ["GoFood", "READY", "Diantar", "Selesai"],
  ["di meja", "IN_PROGRESS", "Makan di Tempat", "Diproses"],
  ["", "ACCEPTED", "Ambil Sendiri", "Diproses"],
  ["", "SHIPPED", undefined, undefined],
])("reads an order of type %p with the status %p", (orderType, status, type, shown) => {
  const rest = { id: 1, orderNumber: "1", tableNumber: "", total: 1, customerName: "-" };
  const createdAt = "2026-12-22T03:05:00Z";
  const row = mapKrActiveToRow({ ...rest, orderType, status, createdAt, items: [] });
  // In the branch's time zone, which is Jakarta's.
  expect([row?.type, row?.status, row?.time]).toEqual([type, shown, shown && "10:05"]);
});

test("an order from the list of sales has its dishes, fees and totals", () => {
  const items = [{ name: "Soto", qty: 1, unitPrice: 47500, note: "hot" }, { price: "0" }];
  const sale = { salesMode: "delivery", salesDate: "2026-12-23 09:41:07", ongkirNet: 12000, items };
  const order = readSale({ ...sale, tableNo: "A1" });
  expect(order).toMatchObject({
    code: "TRX-9",
    customer: "A1",
    type: "Diantar",
    time: "09:41",
    total: 47500,
    items: [
      { name: "Soto", qty: 1, price: 47500, note: "hot" },
      { name: "-", qty: 1, price: 0 },
    ],
  });
  expect(readSale({ customerName: "", tableNo: "A1" })).toMatchObject({
    customer: "",
    time: "--:--",
  });
  expect(readSale({ ongkir: -5 })).toMatchObject({ customer: "-", ongkir: 0 });

  const sums = { sub: 47500, service: 2375, fee: 2375, ongkir: 12000, rounding: 50 };
  expect(totalsOf(order)).toMatchObject({ ...sums, ppnIncl: 4707, grand: 64300 });
  const { sub, fee, ...onReceipt } = sums;
  expect(qelReceipt(order)).toMatchObject({
    ...onReceipt,
    feeQEL: fee,
    total: 64300,
    mode: "Delivery",
  });
});

test("an order in dollars has the Australian tax, and its total isn't rounded", () => {
  setCachedCurrency("AUD");
  const order = readSale({ subtotal: 20 });
  expect(totalsOf(order)).toMatchObject({ service: 1, fee: 1, ppnIncl: 2, rounding: 0, grand: 22 });
});

test.each([
  ["TRX-20261016-013", "yesterday"],
  ["TRX-20261017-013", "today"],
  ["TRX-20261015-013", "week"],
  ["TRX-B001-KMGKSR1-20261015-0001-3FA2", "today"],
  ["srv-1201", "today"],
] as const)("%s is listed under %s", (salesNum, day) => {
  jest.useFakeTimers({ now: new Date(2026, 9, 17, 8), doNotFake: ["setImmediate"] });
  const order = readSale({ salesNum });
  const isListed = (filter: Partial<OrderFilter>) =>
    matchesOrderFilter(order, { status: "Baru", type: "Semua", day: "week", ...filter });
  const days = (["today", "yesterday"] as const).filter((each) => isListed({ day: each }));
  expect(days).toEqual(day === "week" ? [] : [day]);
  expect([isListed({}), isListed({ type: "Diantar" }), isListed({ status: "Selesai" })]).toEqual([
    true,
    false,
    false,
  ]);
  jest.useRealTimers();
});

test("an order can be accepted and completed in two quick taps", async () => {
  const notified: unknown[] = [];
  const stop = onQelStatusChange((change) => notified.push(change));
  const order = await pullOrder(1201);
  const done = { isTakenBack: false, message: "" };
  const taps = [sendOrderDecision(order, "Diproses"), sendOrderDecision(order, "Selesai")];
  expect(notified).toEqual([
    { id: "srv-1201", status: "Diproses" },
    { id: "srv-1201", status: "Selesai" },
  ]);
  expect(await Promise.all(taps)).toEqual([done, done]);
  expect([statusOf(1201), listQueuedSteps()]).toEqual(["READY", []]);
  stop();
});

test("a decision that the backend refuses is taken back, and one without an answer is queued", async () => {
  const order = await pullOrder(1201);
  const route = "POST api/merchant/orders/{id}/cancel";
  const refuse = (error: string) =>
    backend.answerNext(route, { status: 422, body: { error, message: "Too late" } });
  refuse("VALIDATION_ERROR");
  const message = "Server rejected: Too late";
  expect(await sendOrderDecision(order, "Batal", "Sold out")).toEqual({
    isTakenBack: true,
    message,
  });
  refuse("BUSY");
  expect(await sendOrderDecision(order, "Batal", "Sold out")).toEqual({
    isTakenBack: true,
    message,
  });
  expect(listQueuedSteps()).toEqual([]);
  backend.answerNext(route, { drop: "before" });
  const unanswered = await sendOrderDecision(order, "Batal", "Sold out");
  expect(unanswered).toEqual({ isTakenBack: false, message: "" });
  expect(listQueuedSteps()).toEqual(["pos-cancel"]);
  expect(await sendOrderDecision(order, "Batal", "Sold out")).toEqual(unanswered);
  expect(statusOf(1201)).toBe("CANCELLED");
});

test.each<[string, (order: OnlineOrderRow) => OnlineOrderRow]>([
  ["by its id", (order) => order],
  ["by its number", () => readSale({ salesDate: "2026-12-23 09:41:07" })],
])(
  "of an order that the backend finds %s, only the last decision is queued",
  async (_, toOrder) => {
    const order = toOrder(await pullOrder(1201));
    const end = backend.answerAlways("*", { status: 503 });
    const decisions = () => listQueuedSteps().filter((step) => step !== "update");
    await sendOrderDecision(order, "Batal", "Sold out");
    const [rejection] = decisions();
    await sendOrderDecision(order, "Diproses");
    expect(decisions()).toHaveLength(1);
    expect(decisions()).not.toContain(rejection);
    await sendOrderDecision(order, "Batal", "Sold out");
    expect(decisions()).toEqual([rejection]);
    end();
  },
);

test("a decision about an order from the list of sales is sent by its number, and queued if the backend fails", async () => {
  backend.answerNext(FINISH, { status: 500, body: { message: "Down" } });
  const result = await sendOrderDecision(readSale({ salesDate: "2026-12-23" }), "Diproses");
  expect(result.isTakenBack).toBe(false);
  const [{ body } = { body: null }, ...more] = backend.requests;
  expect(more).toEqual([]);
  const change = { action: "qel-accept", no: "TRX-9", status: "Diproses" };
  expect(body).toEqual({ ...change, client_id: expect.any(String) });
  expect(listOutbox()).toMatchObject([
    { kind: "other", payload: { table: "tr_saleshead", rowId: "TRX-9", op: "update" } },
    { kind: "order", id: (body as { client_id: string }).client_id, payload: change },
  ]);
  expect(await query("SELECT tableName, orderID, op FROM tr_kvoprocessqueue")).toEqual([
    { tableName: "tr_saleshead", orderID: "TRX-9", op: "update" },
  ]);
});

test.each([
  [{ drop: "before" }, false, 2],
  [{ body: null }, false, 2],
  [{ body: { success: false, data: {} } }, true, 0],
  [{ body: { data: {} } }, false, 0],
] as const)("handles the answer %j to a rejection", async (answer, isTakenBack, queued) => {
  backend.answerNext(FINISH, answer);
  expect(await sendOrderDecision(readSale({}), "Batal", "Sold out")).toMatchObject({ isTakenBack });
  expect(listOutbox()).toHaveLength(queued);
  expect(backend.requests[0]?.body).toMatchObject({ action: "qel-reject", reason: "Sold out" });
});

test('the message says "OK" only if a courier was ordered', async () => {
  expect(await orderCourier("TO-1203")).toBe("ZUN Delivery: TO-1203 - OK");
  const route = "POST erp/zun-delivery/schedule-order";
  backend.answerNext(route, { status: 409, body: { message: "No courier" } });
  expect(await orderCourier("TO-1203")).toBe("Server rejected: No courier");
  backend.answerNext(route, { drop: "before" });
  expect(await orderCourier("TO-1203")).toMatch("does not answer");
  backend.answerNext("POST erp/zun-delivery/search-ongoing", {
    body: { data: { state: "ONGOING" } },
  });
  expect(await describeDelivery("TO-1203")).toBe("ZUN Delivery: TO-1203 - ONGOING");
});
