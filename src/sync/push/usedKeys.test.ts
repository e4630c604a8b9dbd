import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { enqueueUntyped } from "../../../tests/unit/queue";
import { waitUntil } from "../../../tests/unit/stoppedTime";
import type { SalePayload } from "../../backend/outbox/entries";
import {
  isUnsent,
  keepOnlyItems,
  listOutbox,
  queueStoredEntries,
} from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { changeStoredSaleEntry, storeEntry } from "../../backend/outbox/storedEntries";
import { changeUnsentItems, findUnsentItems } from "../../backend/outbox/unsentItems";
import { getDb, initDb, run } from "../../base/db/database";
import { type JsonRecord, readRecord } from "../../base/reading";
import { getJSON } from "../../base/store";
import { queueOrderStatus } from "../../shop/orders/reportStatus";
import { pushAll } from "./push";
import { pushTiming } from "./pushTiming";

const SALE = "POST api/merchant/orders/pos";
const PAYMENT = "POST api/merchant/orders/pos/payment";
const STATUS = "PUT api/merchant/orders/{id}/status";
const NUMBER = "TRX-B001-KMGKSR1-20260301-0007-0123";
const REUSED = { status: 409, body: { error: "IDEMPOTENCY_KEY_REUSED" } };

Object.assign(pushTiming, { betweenItemsMs: 0, answerMs: 8000 });

let backend: DemoBackend;
beforeEach(async () => {
  keepOnlyItems([]);
  backend = await connectDevice();
  signIn(backend);
  await initDb();
  for (const table of ["kvoprocessqueue", "saleshead", "sales_seq"])
    await run(`DELETE FROM tr_${table}`);
});
afterEach(() => backend.close());

async function sell(fields: JsonRecord = {}) {
  await run(
    `INSERT INTO tr_saleshead (salesNum, client_id, status, grandTotal, paymentMethod)
     VALUES (?, 'c1', 'paid', 68500, 'Tunai')`,
    [NUMBER],
  );
  const payload = {
    salesNum: NUMBER,
    client_id: "c1",
    method: "Tunai",
    grandTotal: 68500,
    mode: "DINE_IN",
    items: [{ menuId: "custom-1", name: "Jus", qty: 1, price: 68500 }],
    ...fields,
  };
  return enqueueUntyped("order", payload, "order-c1");
}
const sold = () => backend.merchant.orders.filter(({ source }) => source === "POS");
const createPayment = (): JsonRecord => ({
  op: "pos-settle",
  serverId: 1203,
  method: "SPLIT",
  amountPaid: 30000,
  payments: [
    { method: "CASH_ON_COUNTER", amount: 10000 },
    { method: "QRIS", amount: 20000 },
  ],
  clientId: "c9",
  salesNum: "S9",
});
const isPaidOrQueued = () =>
  sold().some(({ paymentStatus }) => paymentStatus === "PAID") || listOutbox().some(isUnsent);

test("if guests move twice and only the second of three attempts has arrived, the sale is paid in the backend", async () => {
  const sale = await sell({ tableId: "A3" });
  backend.answerNext(SALE, { drop: "before" });
  await pushAll();
  changeUnsentItems([sale], { tableId: "B2" });
  backend.answerNext(SALE, { drop: "after" });
  await pushAll();
  changeUnsentItems([sale], { tableId: "A1" });
  for (const _run of [1, 2, 3, 4]) await pushAll();
  expect(sold()).toMatchObject([{ paymentStatus: "PAID" }]);
});

test.each<[string, () => Promise<void>]>([
  [
    "while its guests move",
    async () => {
      await changeStoredSaleEntry(NUMBER, { tableId: "B2" }, getDb());
      await queueStoredEntries();
    },
  ],
  [
    "before its guests move",
    async () => {
      keepOnlyItems([]);
      await queueStoredEntries();
      changeUnsentItems(findUnsentItems("sale"), { tableId: "B2" });
    },
  ],
])(
  "if the answer to a sale is lost and the app ends %s, the sale is paid in the backend",
  async (_, restartAndMove) => {
    const { id, payload } = await sell({ tableId: "A3" });
    await storeEntry({ id, kind: "order", payload: payload as SalePayload }, getDb());
    backend.answerNext(SALE, { drop: "after" });
    await pushAll();
    await restartAndMove();
    for (const _run of [1, 2, 3, 4]) await pushAll();
    expect(sold()).toMatchObject([{ paymentStatus: "PAID", tableNumber: "B2" }]);
  },
);

test("if guests move before and after the end of the app, and only the first move was sent, the sale is paid in the backend", async () => {
  const { id, payload } = await sell({ tableId: "A3" });
  await storeEntry({ id, kind: "order", payload: payload as SalePayload }, getDb());
  await changeStoredSaleEntry(NUMBER, { tableId: "B2" }, getDb());
  changeUnsentItems(findUnsentItems("sale"), { tableId: "B2" });
  backend.answerNext(SALE, { drop: "after" });
  await pushAll();
  // The outbox was last stored before the guests moved.
  keepOnlyItems([]);
  enqueueUntyped("order", payload, id);
  await queueStoredEntries();
  changeUnsentItems(findUnsentItems("sale"), { tableId: "A1" });
  for (const _run of [1, 2, 3, 4]) await pushAll();
  expect(sold()).toMatchObject([{ paymentStatus: "PAID", tableNumber: "A1" }]);
});

test("of a sale's earlier payloads, only those that were sent are sent again", async () => {
  const sale = await sell({ tableId: "A3" });
  const move = (tableId: string) => changeUnsentItems([sale], { tableId });
  move("A4");
  backend.answerNext(SALE, { drop: "after" });
  await pushAll();
  for (const table of ["B1", "B2", "A1"]) move(table);
  await pushAll();
  const requests = backend.requests.filter(({ path }) => SALE.endsWith(path));
  const tables = requests.map(({ body }) => readRecord(body).tableNumber);
  expect([tables, sale.toldAs]).toEqual([["A4", "A1", "A4"], undefined]);
});

test("if the app ends during the request of a renumbered sale, the sale is paid in the backend", async () => {
  await sell();
  backend.answerNext(SALE, { status: 409, body: { code: "SALE_DISPLAY_CONFLICT" } });
  backend.answerNext(SALE, { delayMs: 300 });
  const push = pushAll();
  await waitUntil(() => sold().length > 0);
  const stored = (await getJSON("tamboru.sync.outbox", [])) as OutboxItem[];
  await push;
  keepOnlyItems(stored);
  await run("UPDATE tr_saleshead SET onlineOrderId = NULL");
  for (const _run of [1, 2, 3]) await pushAll();
  expect(sold()).toMatchObject([{ paymentStatus: "PAID" }]);
});

test("a sale that an older app version has sent and then changed still gets its payment", async () => {
  const sale = await sell({ tableId: "A3" });
  backend.answerNext(SALE, { drop: "after" });
  await pushAll();
  // Older app versions changed the payload like this, without storing `toldAs`.
  sale.payload = { ...sale.payload, tableId: "B2" };
  for (const _run of [1, 2, 3]) await pushAll();
  expect(isPaidOrQueued()).toBe(true);
});

test("a sale still gets its payment if the app ends before its replaced number is stored", async () => {
  const sale = await sell();
  const stored = structuredClone(sale);
  backend.answerNext(SALE, { status: 409, body: { code: "SALE_DISPLAY_CONFLICT" } });
  backend.answerNext(SALE, { drop: "after" });
  await pushAll();
  keepOnlyItems([]);
  enqueueUntyped("order", stored.payload, stored.id);
  for (const _run of [1, 2, 3]) await pushAll();
  expect(isPaidOrQueued()).toBe(true);
});

test("a sale isn't marked as sent if the backend reuses the key of its refusal", async () => {
  const sale = await sell();
  backend.answerNext(SALE, { status: 409, body: { code: "SALE_DISPLAY_CONFLICT" } });
  backend.answerNext(SALE, REUSED);
  await pushAll();
  expect([sold().length, isUnsent(sale)]).toEqual([0, true]);
});

test("a void that was refused before its order was known stays queued when its key is already used", async () => {
  await sell();
  keepOnlyItems([]);
  const change = { action: "void", no: NUMBER, salesNum: NUMBER, client_id: "v1" };
  const item = enqueueUntyped("order", change, "v1");
  const finish = "POST order/finish";
  backend.answerNext(finish, { status: 404, body: { error: "ORDER_NOT_FOUND" } });
  await pushAll();
  await run("UPDATE tr_saleshead SET onlineOrderId = '1203'");
  backend.answerNext(finish, REUSED);
  await pushAll();
  expect([backend.requests.length, isUnsent(item)]).toEqual([2, true]);
});

test("a split payment stays queued if it is refused with its parts and its key is used without them", async () => {
  const item = enqueueUntyped("other", createPayment(), "p1");
  backend.answerNext(PAYMENT, { status: 422, body: { error: "VALIDATION_ERROR" } });
  backend.answerNext(PAYMENT, REUSED);
  await pushAll();
  expect(isUnsent(item)).toBe(true);
});

test("a wrong PIN is sent only once", async () => {
  enqueueUntyped("other", createPayment(), "p1");
  backend.answerAlways(PAYMENT, { status: 422, body: { error: "SUPERVISOR_PIN_INVALID" } });
  await pushAll();
  expect(backend.requests).toHaveLength(1);
});

test.each([
  [422, "VALIDATION_ERROR", "status must be one of ACCEPTED, IN_PROGRESS, READY, COMPLETED"],
  [409, "PAYMENT_NOT_COMPLETED", "The guest has not paid yet"],
])("a kitchen status that is refused with %d %s stays queued", async (status, error, message) => {
  backend.answerAlways(STATUS, { status, body: { error, message } });
  queueOrderStatus({ serverId: 1201, status: "Diproses", salesNum: "S-1" });
  await pushAll();
  expect(listOutbox().filter(isUnsent)).toHaveLength(1);
});
