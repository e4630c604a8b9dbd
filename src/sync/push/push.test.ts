/*
 * Runs pushes from a simulated device against a demo backend, and checks the requests, the orders
 * that the backend booked and what is left on the device. A test queues sales, operations or
 * changed rows, scripts the backend's answers, and then calls pushAll for one run or
 * pushUntilEmpty for several. A sent sale queues its own payment, which waits for the next run, so
 * many tests push twice. The outbox, database, session and terminal are shared by the tests, so
 * part of that state is reset before each one. Many checks use toMatchObject on a whole list,
 * which also requires the exact number of elements, so a duplicate order or request fails the
 * test.
 */
import { type DemoBackend, type ScriptedAnswer, startDemoBackend } from "../../../demo/backend";
import { LOGIN_PAGE } from "../../../demo/faults";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { enqueueUntyped } from "../../../tests/unit/queue";
import { setCachedMerchantType } from "../../backend/merchant/cachedMerchant";
import {
  countPhysicalQueue,
  enqueueOutboxPhysical,
  removeQueuedChanges,
} from "../../backend/outbox/changedRows";
import {
  isUnsent,
  keepOnlyItems,
  listOutbox,
  markUnsentItems,
  persistOutbox,
  removeOutboxItem,
} from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { listStoredEntries } from "../../backend/outbox/storedEntries";
import { getLastSyncMs } from "../../backend/outbox/syncState";
import { changeUnsentItems } from "../../backend/outbox/unsentItems";
import { clearAppLog, loadAppLog } from "../../base/appLog";
import { initDb, query, queryFirst, run } from "../../base/db/database";
import { type JsonRecord, readRecord } from "../../base/reading";
import { keyValue } from "../../platform/keyValue";
import { unitStore } from "../../platform/keyValue.unit";
import { unitSecrets } from "../../platform/secureStore.unit";
import { getTerminal, setTerminal } from "../../session/binding";
import { setCustomBaseUrl, setServerEnv } from "../../session/server";
import { getSession, saveSession } from "../../session/session";
import type { Session } from "../../session/types";
import {
  clearCashSessionId,
  getCashSessionId,
  getPendingReviewSid,
} from "../../shop/drawer/cashSession";
import { flushPendingCashCloses } from "../../shop/shifts/flushCashCloses";
import {
  dropPendingCashClose,
  loadPendingCashCloses,
  recordPendingCashClose,
} from "../../shop/shifts/pendingCashCloses";
import {
  createClosingEntries,
  createOpeningEntries,
  sendShiftClosing,
  sendShiftOpening,
} from "../../shop/shifts/sendShiftChanges";
import { pushAfterOutage } from "./autoPush";
import { deleteOldSentEntries } from "./deleteOldSentEntries";
import { onPushed, pushAll } from "./push";
import { pushTiming } from "./pushTiming";
import { pushUntilEmpty } from "./pushUntilEmpty";

const SALE = "POST api/merchant/orders/pos";
const PAYMENT = "POST api/merchant/orders/pos/payment";
const FINISH = "POST order/finish";

// Changes the shared timing object before any test pushes. Without the pause, long queues finish
// quickly, and an answer that never comes costs one second.
Object.assign(pushTiming, { betweenItemsMs: 0, answerMs: 1000 });

/**
 * Names without their "tr_" prefix, which beforeEach adds. Tables that aren't listed here, such as
 * ms_member and tr_shiftlog, keep their rows between tests, so tests that fill those use INSERT OR
 * REPLACE.
 */
const TABLES = [
  "kvoprocessqueue",
  "saleshead",
  "kitchenticket",
  "memberdeposit",
  "branchexpense",
  "sales_seq",
];

let backend: DemoBackend;
beforeEach(async () => {
  // The outbox lives in memory and outlasts a test, so entries left by the previous one must go
  // before anything can push them.
  keepOnlyItems([]);
  backend = await connectDevice();
  signIn(backend);
  await initDb();
  for (const table of TABLES) await run(`DELETE FROM tr_${table}`);
  // An id left over from an earlier drawer would let cash movements go to the wrong session
  // instead of waiting for their own opening.
  await clearCashSessionId();
});
afterEach(async () => {
  jest.restoreAllMocks();
  await backend.close();
});

test("all unsent entries are kept, however many there are", () => {
  // The loop includes 500, so it queues 501 entries.
  for (let index = 0; index <= 500; index += 1) enqueueUntyped("other", { index });
  deleteOldSentEntries();
  expect(listOutbox()).toHaveLength(501);
});

/**
 * Holds the branch and terminal codes that the expected requests also use. The group "0007" is the
 * counter that changes when the backend says that the number is taken.
 */
const NUMBER = "TRX-B001-KMGKSR1-20260301-0007-0123";

/**
 * The given fields come last and replace the defaults. The item price isn't derived from
 * grandTotal, so a test that changes the total leaves the item at 68500.
 */
function salePayload(id: string, fields: JsonRecord = {}): JsonRecord {
  return {
    salesNum: NUMBER,
    client_id: id,
    method: "Tunai",
    grandTotal: 68500,
    mode: "DINE_IN",
    items: [{ menuId: "custom-1", name: "Jus", qty: 1, price: 68500 }],
    ...fields,
  };
}

/** Stores a sale and queues it. */
async function sell(id: string, { status = "paid", ...fields }: JsonRecord = {}) {
  // The status is split off before this call, so it reaches only the stored row and not the queued
  // payload. Tests use this to tell which of the two the push reads.
  const payload = salePayload(id, fields);
  await run(
    `INSERT INTO tr_saleshead (salesNum, client_id, status, grandTotal, paymentMethod)
     VALUES (?, ?, ?, ?, ?)`,
    [
      String(payload.salesNum),
      id,
      String(status),
      Number(payload.grandTotal),
      String(payload.method),
    ],
  );
  // The third argument becomes the entry's id, which the push sends as the idempotency key of the
  // sale: "order-c1" for the sale "c1".
  return enqueueUntyped("order", payload, `order-${id}`);
}

/** All requests so far, with method, path and idempotency key. */
const requests = () =>
  backend.requests.map(({ method, path, headers }) => ({
    to: `${method} ${path}`,
    key: headers["idempotency-key"],
  }));
const bodies = () => backend.requests.map(({ body }) => readRecord(body));
const listUnsent = () => listOutbox().filter(isUnsent);
/**
 * The demo merchant has orders of its own from the start, such as 1202, so only those with the
 * source POS are counted.
 */
const listBookedSales = () => backend.merchant.orders.filter(({ source }) => source === "POS");

test("a backend that comes back during a push gets the entries that this push couldn't send", async () => {
  const item = await sell("c1");
  const endFailure = backend.answerAlways(SALE, { status: 503 });
  // The failure ends only when this push does, so its single attempt must fail, and any success
  // must come from a later run.
  const failingPush = pushAll().finally(endFailure);
  // Called while the first push is still running. Merely joining that push would leave the sale
  // unsent, so this has to lead to another run after it.
  await pushAfterOutage();
  expect([await failingPush, isUnsent(item)]).toEqual([{ sent: 0, failed: 1 }, false]);
});

test("the backend gets the guests' new table if they moved after its answer was lost", async () => {
  const sale = await sell("c1", { tableId: "A3", status: "open", payments: [{ amount: 1 }] });
  // With "after", the backend books the order and then drops the connection. The device has to
  // treat the sale as unsent although it exists there.
  backend.answerNext(SALE, { drop: "after" });
  await pushAll();
  changeUnsentItems([sale], { tableId: "B2" });
  expect(listBookedSales()).toMatchObject([{ tableNumber: "A3" }]);
  // The same entry goes out again with the new table. The list must still hold one order, so the
  // repetition has to update the booked order instead of adding a second.
  await pushAll();
  expect(listBookedSales()).toMatchObject([{ tableNumber: "B2" }]);
});

test("a sale is sent as an order, and its payment in the next run", async () => {
  const pushed = jest.fn();
  onPushed(pushed);
  // The spaces around the table are deliberate: the request below must contain "5". The name "Ani"
  // must arrive as an object with a name.
  const sale = await sell("c1", { tableId: " 5 ", customer: "Ani" });
  expect(await pushAll()).toEqual({ sent: 1, failed: 0 });
  expect(bodies()).toEqual([
    {
      orderType: "DINE_IN",
      items: [{ type: "CUSTOM", customName: "Jus", customPrice: 68500, quantity: 1, addons: [] }],
      clientId: "c1",
      client_id: "c1",
      uuid: "c1",
      displayNo: NUMBER,
      tableNumber: "5",
      customer: { name: "Ani" },
      branchId: "B001",
      terminalCode: "KMGKSR1",
      outboxId: sale.id,
    },
  ]);
  const [order] = listBookedSales();
  const readHead = () => queryFirst("SELECT onlineOrderId, syncDate FROM tr_saleshead");
  const head = { onlineOrderId: String(order?.id), syncDate: expect.any(String) };
  expect(await readHead()).toEqual(head);
  // The payment was queued while the run was going on, yet it wasn't sent in it: the run reported
  // one sent entry, and this one is still stored.
  expect(await listStoredEntries()).toMatchObject([
    { payload: { op: "pos-settle", clientId: "c1" } },
  ]);
  expect(pushed).toHaveBeenCalledTimes(1);
  expect(Date.now() - getLastSyncMs()).toBeLessThan(5000);

  expect(await pushAll()).toEqual({ sent: 1, failed: 0 });
  // The payment is addressed by the backend's order id, which the device learned from the first
  // answer. The method "Tunai" is translated to CASH_ON_COUNTER.
  const body = { orderId: order?.id, paymentMethod: "CASH_ON_COUNTER", amountPaid: 68500 };
  expect(bodies()[1]).toEqual(body);
  // The sale uses the outbox id as its key, but the payment uses the client id of the sale.
  expect(requests()).toEqual([
    { to: SALE, key: "order-c1" },
    { to: PAYMENT, key: "c1" },
  ]);
  expect(await readHead()).toEqual(head);
  expect(await listStoredEntries()).toEqual([]);
  expect(await pushAll()).toEqual({ sent: 0, failed: 0 });
});

const share = [{ method: "Tunai", amount: 40000 }];

// The last column lists the operations that wait after the sale was sent. An open sale queues no
// payment even if a guest has paid 40000 of 68500, and neither does one paid by "Deposit". A total
// of 0 still queues a payment, and a payload with the action "void" queues nothing although its
// row says "paid".
test.each([
  ["open", { payments: share }, []],
  ["paid", { payments: share }, ["pos-settle"]],
  ["void", {}, ["pos-cancel"]],
  ["paid", { method: "Deposit" }, []],
  ["paid", { grandTotal: 0 }, ["pos-settle"]],
  ["paid", { action: "void" }, []],
])("what is queued next for a sale that is %s: %j", async (status, fields, operations) => {
  await sell("c1", { ...fields, status });
  await pushAll();
  expect(listUnsent().map(({ payload }) => payload.op)).toEqual(operations);
});

test("a payment is sent although other entries are refused, and guests' single payments stay on the device", async () => {
  queueOperation("pos-void", { serverId: 1203 });
  const refusal = { status: 403, body: { error: "SUPERVISOR_PIN_REQUIRED" } };
  backend.answerAlways("POST api/merchant/orders/{id}/void", refusal);
  await sell("c1", { payments: share });
  const later = enqueueUntyped("order", { op: "group-payment", salesNum: NUMBER });
  // Two are sent, the sale and its payment. The refused void counts as failed once, however many
  // runs this takes, and the group payment is in neither count because it is only marked on the
  // device.
  expect(await pushUntilEmpty()).toEqual({ sent: 2, failed: 1 });
  expect(listBookedSales()).toMatchObject([{ paymentStatus: "PAID" }]);
  expect(later).toMatchObject({ status: "terkirim", local: true });
});

test("each order is sent with the status of its own kitchen ticket", async () => {
  // The id of each sale is also its number here, so the ticket can be linked to the sale through
  // salesNum.
  for (const [salesNum, status] of Object.entries({ S1: "Selesai", S2: "Baru", S3: "Diproses" })) {
    await sell(salesNum, { salesNum });
    await run("INSERT INTO tr_kitchenticket (id, salesNum, status) VALUES (?, ?, ?)", [
      `kt-${salesNum}`,
      salesNum,
      status,
    ]);
  }
  await pushUntilEmpty();
  // Collects the status requests for each order separately by its id in the path, so a status sent
  // to the wrong order would show up.
  const sent = listBookedSales().map(({ id }) =>
    backend.requests
      .filter(({ path }) => path.endsWith(`/${id}/status`))
      .map(({ body }) => readRecord(body).status),
  );
  // The backend gets every step up to the ticket's status, in order: "Selesai" takes three
  // requests, "Diproses" two, and "Baru" none.
  expect(sent).toEqual([["ACCEPTED", "IN_PROGRESS", "READY"], [], ["ACCEPTED", "IN_PROGRESS"]]);
});

test("the payment of a split bill includes the tip of a later guest", async () => {
  await sell("c1", { payments: share, status: "paid", method: "Deposit" });
  // Changes only the row, after the sale was queued: 68500 plus a tip of 2000 makes 70500. The
  // payment must be built from the row as it is at sending time, since the payload still says
  // "Deposit" and 68500.
  await run("UPDATE tr_saleshead SET grandTotal = 70500, tip = 2000, paymentMethod = 'QRIS'");
  await pushAll();
  const payload = { method: "QRIS", amountPaid: 70500, tipAmount: 2000 };
  expect(listUnsent()).toMatchObject([{ payload }]);
});

test("no payment is sent for a sale that was voided after it had been sent", async () => {
  await sell("c1");
  await pushAll();
  // Keeps a reference to the queued entry itself, so the check after the next push sees the status
  // that the push writes into it.
  const [payment] = listUnsent();
  // The payment entry isn't touched, so the push must look at the stored sale again before it
  // pays. It then closes the entry on the device, with no request and without counting it.
  await run("UPDATE tr_saleshead SET status = 'void'");
  expect(await pushAll()).toEqual({ sent: 0, failed: 0 });
  expect(payment).toMatchObject({ status: "terkirim", local: true });
  expect(backend.requests).toHaveLength(1);
});

// In some of these cases the backend has booked the sale and in others it hasn't, but the device
// can't tell which. It therefore has to repeat the request under the same key and rely on the
// backend to recognize it.
test.each<[string, ScriptedAnswer]>([
  ["the answer gets lost", { drop: "after" }],
  ["the answer never comes", { delayMs: Number.POSITIVE_INFINITY }],
  ["the backend can't be reached", { drop: "before" }],
  ["a guest network asks for a login", LOGIN_PAGE],
  ["a proxy answers with nothing", { body: "" }],
  ["another service answers", { body: "OK" }],
  ["an answer without any content comes", { body: null }],
  ["half an answer comes", { body: '{"success":true,"data":{"id":1' }],
  ["the backend is down", { status: 503 }],
  ["the answer says no", { status: 200, body: { success: false, message: "Busy" } }],
  ["the order is there by another key", { status: 409, body: { message: "Order already exists" } }],
])("the sale is booked and paid only once if %s", async (_, fault) => {
  await sell("c1");
  backend.answerNext(SALE, fault);
  // A 409 that says the order exists counts as sent, while all other faults leave the sale unsent.
  const isKnown = fault.status === 409;
  expect(await pushAll()).toEqual(isKnown ? { sent: 1, failed: 0 } : { sent: 0, failed: 1 });
  // Just the sale is in the outbox in both cases. After the 409 no payment is queued, because
  // neither the answer nor the stored row has an order id to pay for.
  expect(listOutbox()).toHaveLength(1);
  if (isKnown) return;
  backend.answerNext(PAYMENT, fault);
  // The first run sends the sale again and queues the payment, the second sends the payment into
  // the same fault, and the third sends it once more. The backend must end up with a single
  // payment.
  for (const _run of [1, 2, 3]) await pushAll();
  expect(listBookedSales()).toMatchObject([{ clientId: "c1", payments: [{ amount: 68500 }] }]);
  expect(listOutbox().map(({ status }) => status)).toEqual(["terkirim", "terkirim"]);
});

test("the id of an existing order is read from the refusal, else from the stored sale", async () => {
  await sell("c1");
  await sell("c2", { salesNum: "S2" });
  await run("UPDATE tr_saleshead SET onlineOrderId = '58' WHERE salesNum = 'S2'");
  const refusal = { code: "ORDER_ALREADY_EXISTS", existingOrderId: "57" };
  // Scripted answers for one route are used up in order, so this one is for "c1" and the next,
  // which has no id, is for "c2".
  backend.answerNext(SALE, { status: 409, body: refusal });
  backend.answerNext(SALE, { status: 409, body: { code: "ORDER_ALREADY_EXISTS" } });
  await pushAll();
  // Both ids were given as text, but the payment entries need them as numbers.
  expect(listUnsent().map(({ payload }) => payload.serverId)).toEqual([57, 58]);
});

test("an order that is accepted without an id is sent again, three times at most", async () => {
  await sell("c1");
  const answerWithoutId = { body: { success: true, data: {} } };
  backend.answerNext(SALE, answerWithoutId);
  await pushUntilEmpty();
  // The sale is still unsent after pushUntilEmpty, so that call must not keep repeating an entry
  // that failed in it.
  expect(listUnsent()).toMatchObject([{ note: expect.stringContaining("asked again") }]);
  await pushUntilEmpty();
  expect(listBookedSales()).toMatchObject([{ paymentStatus: "PAID" }]);

  const late = await sell("c2", { salesNum: "S2" });
  backend.answerAlways(SALE, answerWithoutId);
  // The first two attempts mark the entry as failed. On the third, takenWithoutId reaches 3 and
  // mustRetryForId returns false, so the entry counts as sent and the fourth call has nothing to
  // send: three requests in all.
  for (const _run of [1, 2, 3, 4]) await pushUntilEmpty();
  expect(requests().filter(({ key }) => key === late.id)).toHaveLength(3);
  expect(late).toMatchObject({ status: "terkirim", note: expect.stringContaining("by hand") });
});

test("entries that were sent in another way during the push are skipped", async () => {
  const sale = await sell("c1");
  // An early date puts the sale first in the run, so the other two entries are still waiting while
  // its answer is held back.
  sale.createdAt = "2026-03-01T00:00:00.000Z";
  const clockOut = queueOperation("be-clock-out");
  await enqueueOutboxPhysical("tr_branchexpense", "E", "insert");
  const answer = backend.holdNext(SALE);
  const run = pushAll();
  // Only now is the push certain to be under way. Removing the entries earlier would merely test
  // an emptier queue, not whether the push checks each entry again before sending it.
  await answer.arrived;
  removeOutboxItem(clockOut.id);
  await removeQueuedChanges("tr_branchexpense", "E", "insert");
  answer.send();
  await run;
  expect(requests().map(({ to }) => to)).toEqual([SALE]);
});

test("a sale number that is taken is replaced twice, but only for the backend", async () => {
  // Sets today's counter, by UTC date, to 7, the same as in the sale's number. The replacements
  // are therefore 0008 and 0009.
  await run("INSERT INTO tr_sales_seq (terminalCode, ymd, lastN) VALUES ('KMGKSR1', ?, 7)", [
    new Date().toISOString().slice(0, 10).replaceAll("-", ""),
  ]);
  const sale = await sell("c1");
  const stop = backend.answerAlways(SALE, { status: 409, body: { code: "SALE_DISPLAY_CONFLICT" } });
  expect(await pushAll()).toEqual({ sent: 0, failed: 1 });
  // Cuts the counter out of the number: in "...-0007-0123", the last five characters are "-0123"
  // and the four before them are "0007".
  const counts = bodies().map(({ displayNo }) => String(displayNo).slice(-9, -5));
  expect(counts).toEqual(["0007", "0008", "0009"]);
  // The key must stay the same for all three numbers, or the backend could book the sale once for
  // each.
  expect(new Set(requests().map(({ key }) => key))).toEqual(new Set([sale.id]));
  expect(sale).toMatchObject({ status: "gagal", payload: { salesNum: NUMBER } });
  expect(sale.note).toContain("409 SALE_DISPLAY_CONFLICT,");
  stop();
  expect(await pushAll()).toEqual({ sent: 1, failed: 0 });
});

test("a later change of a sale keeps the sale's number when the backend says that it is taken", async () => {
  enqueueUntyped("order", { action: "void", reason: "x", no: NUMBER, salesNum: NUMBER });
  backend.answerAlways(FINISH, { status: 409, body: { code: "SALE_DISPLAY_CONFLICT" } });
  expect(await pushAll()).toEqual({ sent: 0, failed: 1 });
  // One request only, with the number unchanged. The number is what identifies the sale that this
  // change belongs to, so a new one would point to a different sale.
  expect(bodies()).toMatchObject([{ salesNum: NUMBER, no: NUMBER }]);
});

test("a sale whose answer got lost after its number was replaced is sent again with that number", async () => {
  await sell("c1");
  backend.answerNext(SALE, { status: 409, body: { code: "SALE_DISPLAY_CONFLICT" } });
  // The second request carries the replaced number and is booked, but its answer is lost. The next
  // push must repeat that number rather than start again from the original; the third push then
  // pays.
  backend.answerNext(SALE, { drop: "after" });
  await pushAll();
  await pushAll();
  await pushAll();
  expect(listBookedSales()).toMatchObject([{ paymentStatus: "PAID" }]);
});

test("three network failures end a run, but refusals don't", async () => {
  for (const id of ["1", "2", "3", "4", "5"]) await sell(id, { salesNum: `S${id}` });
  // Five sales but four scripted answers, so the fifth sale is accepted. A 409 without a code or
  // message counts as a failure, unlike one that says that the order exists.
  for (const status of [422, 404, 422, 409]) backend.answerNext(SALE, { status });
  expect(await pushAll()).toEqual({ sent: 1, failed: 4 });
  backend.answerAlways("*", { drop: "before" });
  // Seven entries are unsent now: four refused sales, the payment of the fifth and these two. The
  // run gives up after four of them.
  for (const id of ["6", "7"]) await sell(id, { salesNum: `S${id}` });
  // After three failures, one more entry is tried to find out whether the backend can be reached at
  // all.
  expect(await pushAll()).toEqual({ sent: 0, failed: 4 });
});

test("three sales that fail each time don't hold up newer ones", async () => {
  for (const id of ["1", "2", "3", "4", "5"]) await sell(id, { salesNum: `S${id}` });
  const endOutage = backend.answerAlways("*", { drop: "before" });
  expect(await pushAll()).toEqual({ sent: 0, failed: 4 });
  endOutage();
  // Drops the requests of the outage, so that the order checked below is that of the next run
  // alone.
  backend.requests.length = 0;
  for (const _sale of ["1", "2", "3"]) backend.answerNext(SALE, { status: 503 });
  expect(await pushAll()).toEqual({ sent: 2, failed: 3 });
  // After three failures the newest sale, 5, is tried. Its success shows that the backend can be
  // reached, so the run goes on with 4.
  expect(bodies().map(({ clientId }) => clientId)).toEqual(["1", "2", "3", "5", "4"]);
  for (const _sale of ["1", "2", "3"]) backend.answerNext(SALE, { status: 503 });
  // The same three sales fail again, and the two that get through are the payments of 5 and 4.
  expect(await pushAll()).toEqual({ sent: 2, failed: 3 });
  expect(listBookedSales().filter(({ payments }) => payments.length > 0)).toHaveLength(2);
});

test("a failed run leaves one line in the log, and the next run adds none for the same failures", async () => {
  // Pushes with an empty queue before the log is cleared, so whatever that run logs isn't mistaken
  // for a line of the runs below.
  await pushAll();
  await clearAppLog();
  await sell("c1", { customer: "Ani" });
  await enqueueOutboxPhysical("tr_voidtrail", "v1", "insert");
  await enqueueOutboxPhysical("tr_voidtrail", "v2", "insert");
  backend.answerAlways(SALE, { status: 503 });
  // The refusal repeats the customer's name, which is also in the sale. The exact comparison below
  // makes sure that the name doesn't get into the log, and that the two refused rows are named
  // only once.
  backend.answerAlways(FINISH, { status: 422, body: { message: "Ani" } });
  await pushAll();
  await pushAll();
  expect(await loadAppLog()).toEqual([
    {
      id: expect.any(String),
      time: expect.any(String),
      level: "WARN",
      tag: "sync",
      message: "Push done - 0 sent, 3 failed.",
      detail: "order failed, tr_voidtrail refused",
    },
  ]);
});

test("after three failures in a row another kind of entry is tried, and master data isn't sent", async () => {
  for (const id of ["1", "2", "3"]) await enqueueOutboxPhysical("tr_kitchenticket", id, "insert");
  const master = enqueueUntyped("other", { table: "ms_menu" });
  const receipts = [1, 2].map((no) => enqueueUntyped("receipt", { no }));
  for (const item of [master, ...receipts]) {
    // Dates these entries a second later than the rows, so the three rows are tried and fail
    // first.
    item.createdAt = new Date(Date.now() + 1000).toISOString();
  }
  backend.answerAlways("*", { drop: "before" });
  // Three rows and the first receipt fail. The second receipt stays untouched, and the master data
  // entry isn't counted because it is kept on the device.
  expect(await pushAll()).toEqual({ sent: 0, failed: 4 });
  expect(master).toMatchObject({ status: "antre", local: true });
  expect(receipts.map(({ status }) => status)).toEqual(["gagal", "antre"]);
});

test("a backend that answers no row doesn't hold up the run for long", async () => {
  for (let id = 0; id < 20; id += 1) await enqueueOutboxPhysical("tr_voidtrail", `${id}`, "insert");
  const stop = backend.answerAlways(FINISH, { delayMs: Number.POSITIVE_INFINITY });
  // Each row without an answer costs the full waiting time of one second. Ending after three keeps
  // the run at about three seconds instead of twenty.
  expect(await pushAll()).toEqual({ sent: 0, failed: 3 });
  stop();
  expect(await pushAll()).toEqual({ sent: 20, failed: 0 });
});

test("a refused row stores the reason, which isn't sent with the next attempt", async () => {
  await enqueueOutboxPhysical("tr_kitchenticket", "k1", "insert");
  await enqueueOutboxPhysical("ms_menu", "m1", "update");
  backend.answerNext(FINISH, { status: 409, body: { code: "LOCKED" } });
  expect(await pushAll()).toEqual({ sent: 0, failed: 1 });
  const rows = await query("SELECT status, payload FROM tr_kvoprocessqueue ORDER BY rowid");
  // The reason is added to the stored payload as its last key. The key order matters, because the
  // rows are compared as JSON text.
  const payload = {
    table: "tr_kitchenticket",
    rowId: "k1",
    op: "insert",
    _conflict409: "409 LOCKED",
  };
  expect(rows).toEqual([
    { status: "gagal", payload: JSON.stringify(payload) },
    { status: "lokal", payload: expect.any(String) },
  ]);
  expect(await pushAll()).toEqual({ sent: 1, failed: 0 });
  // The second request must equal the first, so the stored reason has to be taken out before
  // sending.
  expect(bodies()[1]).toEqual(bodies()[0]);
  // The ms_menu row is still in the table as "lokal", but it doesn't count as waiting.
  expect(await countPhysicalQueue()).toBe(0);
});

test("deposits and expenses are sent once, with their amounts", async () => {
  await run("INSERT OR REPLACE INTO ms_member (id, syncDate) VALUES ('M1', NULL)");
  await run(
    "INSERT INTO tr_memberdeposit (id, memberId, trxType, amount) VALUES ('R', 'M1', 'withdraw', 50000)",
  );
  await run(
    `INSERT INTO tr_branchexpense (id, coaName, amount, expenseDate, photoPath)
     VALUES ('E', 'Es', -25000, '2026-03-01', 'file:///es.jpg')`,
  );
  // An outbox entry that only points to a row. It causes no request of its own: its status follows
  // that of the queued row.
  const notice = enqueueUntyped("other", { table: "tr_memberdeposit", rowId: "R", op: "insert" });
  expect(await pushAll()).toEqual({ sent: 0, failed: 0 });
  // Makes the same entry wait again, this time with its row in the queue.
  notice.status = "antre";
  notice.createdAt = new Date(Date.now() + 1000).toISOString();
  await enqueueOutboxPhysical("tr_memberdeposit", "R", "insert");
  await enqueueOutboxPhysical("tr_branchexpense", "E", "insert");
  const [deposit, expense] = ["member-deposit-withdrawal/topup", "v1/push/branch-expenses"];
  backend.answerNext(`POST ${deposit}`, { status: 503 });
  // An empty 204 counts as success for a deposit, whereas an empty answer to a sale counts as a
  // failure.
  backend.answerNext(`POST ${deposit}`, { status: 204, body: "" });
  backend.answerNext(`POST ${expense}`, { body: { saved: 1 } });

  expect(await pushAll()).toEqual({ sent: 1, failed: 1 });
  // The deposit failed, so the entry that points to it must not be marked as sent yet.
  expect(notice.status).toBe("antre");
  expect(await pushAll()).toEqual({ sent: 1, failed: 0 });
  expect(notice.status).toBe("terkirim");
  expect(backend.requests.map(({ path }) => path)).toEqual([deposit, expense, deposit]);
  expect(requests()[0]?.key).toBe("R");
  expect(bodies()[0]).toMatchObject({ memberId: "M1", amount: 50000, type: "withdraw" });
  const { amount, coaName, date, photoUrl } = bodies()[1] ?? {};
  // The negative amount is sent as it is. The photo's path is valid only on the device, so no
  // photoUrl goes out.
  expect([amount, coaName, date, photoUrl]).toEqual([-25000, "Es", "2026-03-01", undefined]);
  const member = await queryFirst("SELECT syncDate FROM ms_member WHERE id = 'M1'");
  expect(member).toEqual({ syncDate: expect.any(String) });
});

test("a deposit is sent although hundreds of other rows are always refused", async () => {
  for (let id = 0; id < 210; id += 1) {
    await enqueueOutboxPhysical("tr_voidtrail", `${id}`, "insert");
  }
  backend.answerAlways(FINISH, { status: 422 });
  await pushAll();
  await run("INSERT INTO tr_memberdeposit (id, memberId, amount) VALUES ('R', 'M1', 50000)");
  await enqueueOutboxPhysical("tr_memberdeposit", "R", "insert");
  backend.answerNext("POST member-deposit-withdrawal/topup", { drop: "before" });
  // The 201 failures are the deposit and 200 of the 210 rows. The remaining ten aren't tried in
  // this run, but the deposit gets its turn although it was queued last.
  expect(await pushAll()).toEqual({ sent: 0, failed: 201 });
  expect(await pushAll()).toEqual({ sent: 1, failed: 200 });
});

test("an expense that can't be read for a moment is sent with the next run", async () => {
  await run("INSERT INTO tr_branchexpense (id, amount) VALUES ('E', -25000)");
  await enqueueOutboxPhysical("tr_branchexpense", "E", "insert");
  // Makes reading the expense fail without losing it. The failure has to leave the entry queued
  // instead of sending it without an amount.
  await run("ALTER TABLE tr_branchexpense RENAME TO elsewhere");
  const result = await pushAll();
  // Restores the name before the first check, because a failing check would otherwise leave the
  // later tests without the table.
  await run("ALTER TABLE elsewhere RENAME TO tr_branchexpense");
  expect(result).toEqual({ sent: 0, failed: 1 });
  expect(await pushAll()).toEqual({ sent: 1, failed: 0 });
  expect(bodies()).toMatchObject([{ rowId: "E", amount: -25000 }]);
});

/**
 * Tests further up can use this constant too, because their bodies run only after the whole module
 * has been loaded.
 */
const queueOperation = (op: string, fields: JsonRecord = {}) =>
  enqueueUntyped("other", { op, ...fields });

test("the count of a drawer is sent although the backend has opened the drawer without an id", async () => {
  await run(`INSERT OR REPLACE INTO tr_shiftlog (id, branchId, terminalId, status)
    VALUES ('s1', 'B001', 'KMGKSR1', 'open')`);
  const counted = { shiftId: "s1", cash: 300_000, note: "" };
  const answerWithoutId = { body: { success: true, data: {} } };
  // The device learns no session id from this answer, so the count has no drawer to go to until
  // the opening has been sent again.
  backend.answerNext("POST api/merchant/cash-registers/sessions", answerWithoutId);
  await sendShiftOpening(createOpeningEntries(counted));
  await sendShiftClosing(createClosingEntries(counted));
  await pushUntilEmpty();
  await flushPendingCashCloses();
  const drawer = { status: "CLOSED", actualCash: 300_000 };
  // Exactly one session is expected, so repeating the opening must not leave a second drawer
  // behind.
  expect(backend.merchant.cashRegister.sessions).toMatchObject([drawer]);
});

test("a user who clocked out offline is clocked out in the backend after their next sign-in, and nobody else is", async () => {
  const working = () => backend.merchant.cashRegister.shifts.filter(({ clockOut }) => !clockOut);
  const { userId } = signIn(backend);
  queueOperation("be-clock-in", { userId });
  await pushAll();
  // Queued for the first user, but the colleague signs in before it is pushed. Sending it then
  // would clock out the wrong person, so it has to wait.
  queueOperation("be-clock-out", { userId });
  const colleague = signIn(backend, "sekar");
  queueOperation("be-clock-in", { userId: colleague.userId });
  await pushAll();
  expect(working()).toMatchObject([{ userId }, { userId: colleague.userId }]);
  signIn(backend);
  await pushAll();
  expect(working()).toMatchObject([{ userId: colleague.userId }]);
});

test("cash is booked in the drawer that was open when it moved", async () => {
  const open = "POST api/merchant/cash-registers/sessions";
  queueOperation("be-cash-open", { openingCash: 100000 });
  const move = queueOperation("be-cash-move", { type: "PAID_OUT", amount: 5000, reason: "ice" });
  backend.answerNext(open, { status: 500 });
  // The movement needs the session id that the opening would have returned. It fails along with
  // the opening instead of being booked elsewhere.
  expect(await pushAll()).toEqual({ sent: 0, failed: 2 });
  expect(move.note).toBe("beWorkforce: menunggu sesi kas hasil open (retry)");
  expect(await pushAll()).toEqual({ sent: 2, failed: 0 });
  const { sessions } = backend.merchant.cashRegister;
  expect(sessions.at(-1)?.movements).toMatchObject([{ type: "PAID_OUT", amount: 5000 }]);

  const first = await getCashSessionId();
  queueOperation("be-cash-close", { actualCash: 95000 });
  queueOperation("be-cash-open", { openingCash: 0 });
  // Names the first drawer explicitly, so it must not slip into the new one, although that is open
  // by the time this is sent.
  const late = { type: "PAID_IN", amount: 1, reason: "late", serverSessionId: first };
  const refused = queueOperation("be-cash-move", late);
  queueOperation("be-cash-close", { actualCash: 95000, serverSessionId: first });
  // The second closing of the first drawer counts as sent, since the drawer is closed already.
  // Only the late movement fails.
  expect(await pushAll()).toEqual({ sent: 3, failed: 1 });
  expect(refused).toMatchObject({ status: "gagal", note: "beWorkforce: 409 SESSION_CLOSED" });
  const second = await getCashSessionId();
  // The late closing was for the first drawer, so it must not clear the id of the second, which is
  // the current one by then.
  expect(second).toBe(String(sessions.at(-1)?.id));
  expect(second).not.toBe(first);

  // The count differs much from the expected cash, so a manager must review it.
  queueOperation("be-cash-close", { actualCash: 50000 });
  // The failure is the late movement again. The closing counts as sent even though it still needs
  // a review, and its session id is kept for that.
  expect(await pushAll()).toEqual({ sent: 1, failed: 1 });
  expect(await getPendingReviewSid()).toBe(second);
});

test("a drawer with unpaid orders is closed later", async () => {
  queueOperation("be-cash-close", { actualCash: 5000, note: " ", serverSessionId: "31" });
  const refusal = { status: 409, body: { code: "OPEN_POS_ORDERS" } };
  backend.answerNext("POST api/merchant/cash-registers/sessions/31/close", refusal);
  expect(await pushAll()).toEqual({ sent: 0, failed: 1 });
  // The blank note becomes null. The closing moves to the list of pending closings, from which it
  // can be sent later.
  const close = { sessionId: "31", actualCash: 5000, note: null };
  expect(await loadPendingCashCloses()).toMatchObject([close]);
});

test("a supervisor's PIN is sent with the payment and then deleted", async () => {
  const order = backend.merchant.orders.find(({ id }) => id === 1202);
  const payment = { op: "pos-settle", serverId: "1202", method: "qris", amountPaid: 25000 };
  enqueueUntyped("other", { ...payment, pin: "000000" }, "s1");
  // Nobody on the staff has this PIN yet. The refusal must not delete it, because the next run
  // needs it.
  expect(await pushAll()).toEqual({ sent: 0, failed: 1 });
  expect(listOutbox()[0]?.note).toBe(
    "posWire: SUPERVISOR_PIN_INVALID — butuh PIN supervisor, ulangi live",
  );
  const owner = backend.merchant.staff.find(({ role }) => role === "Merchant Owner");
  // If there were no owner, this would change nothing, and the next push would fail the test.
  Object.assign(owner ?? {}, { pin: "000000" });
  expect(await pushAll()).toEqual({ sent: 1, failed: 0 });
  expect(order?.payments).toHaveLength(1);
  expect(unitSecrets.values.has("tamboru.sync.pin.s1")).toBe(false);
  expect(unitStore.values.get("tamboru.sync.outbox")).not.toContain("000000");
});

test("an online order that was rejected too late isn't refunded", async () => {
  queueOperation("pos-cancel", { serverId: 1202 });
  const refusal = { status: 409, body: { code: "ORDER_ALREADY_PAID" } };
  backend.answerNext("POST api/merchant/orders/{id}/cancel", refusal);
  expect(await pushAll()).toEqual({ sent: 0, failed: 1 });
  // The refusal says that the order is paid. The push must not answer that with a refund by
  // itself, so the cancellation stays the only request.
  expect(backend.requests).toHaveLength(1);
});

const EXPIRED = { status: 401, body: { error: "TOKEN_EXPIRED" } };

test("an expired token is renewed, and the sale is sent again", async () => {
  await sell("c1");
  backend.answerNext(SALE, EXPIRED);
  expect(await pushAll()).toEqual({ sent: 1, failed: 0 });
  const renewal = "POST api/v1/auth/terminal-refresh";
  // The renewal and the repetition happen within the same run, so the expired token isn't counted
  // as a failure.
  expect(requests().map(({ to }) => to)).toEqual([SALE, renewal, SALE]);
});

test.each<[string, Partial<Session>]>([
  ["has signed in offline", { offline: true }],
  ["has lost the tokens because the browser page was reloaded", {}],
])("a user who %s must sign in again, and then everything is sent", async (_, fields) => {
  // Takes both tokens out of the session, so there is nothing to renew with when the backend
  // reports an expired token.
  const { authToken, refreshToken, ...record } = signIn(backend);
  saveSession({ ...record, ...fields });
  await sell("c1");
  const move = queueOperation("pos-void", { serverId: 1203 });
  backend.answerNext(SALE, EXPIRED);
  backend.answerNext("POST api/merchant/orders/{id}/void", EXPIRED);
  expect(await pushAll()).toEqual({ sent: 0, failed: 2 });
  expect(getSession()).toBeNull();
  // The sign-in was rejected, not the entry. If it were marked as refused, later runs would skip
  // it.
  expect(move.isRefused).toBeFalsy();
  signIn(backend);
  // The three are the sale, the void and the payment that the sale queues.
  expect(await pushUntilEmpty()).toEqual({ sent: 3, failed: 0 });
});

test("sales of the former terminal are sent in its name", async () => {
  const terminal = getTerminal();
  await sell("c1");
  await enqueueOutboxPhysical("tr_kitchenticket", "k1", "insert");
  // Has to happen before the terminal changes, because the entries take their origin from the
  // terminal given here.
  markUnsentItems(terminal);
  setTerminal({ terminalCode: "FRMKSR1", branchId: "B004", branchName: "Fremantle" });
  const numberConflict = { status: 409, body: { code: "SALE_DISPLAY_CONFLICT" } };
  // Both entries are refused once, so each goes out twice. The repeated requests must name the
  // former terminal as well, hence four requests to check.
  backend.answerNext(SALE, numberConflict);
  backend.answerNext(FINISH, numberConflict);
  await pushAll();
  await pushAll();
  const origin = { terminalCode: "KMGKSR1", branchId: "B001" };
  const sent = backend.requests.filter(({ path }) => !path.endsWith("payment"));
  expect(sent).toHaveLength(4);
  for (const { headers, body } of sent) {
    expect(body).toMatchObject(origin);
    expect(headers).toMatchObject({ "x-terminal-code": "KMGKSR1", "x-branch-id": "B001" });
  }
  // The replacement number must be made with the codes of the former terminal too.
  expect(listBookedSales()[0]?.orderNumber).toMatch(/^TRX-B001-KMGKSR1-/);
});

test("entries for one merchant are never sent to another, and are sent if the first one's address changes", async () => {
  const terminal = getTerminal();
  // Marks the entries before it clears the binding, since afterwards nothing would tell where they
  // came from.
  const leaveTerminal = () => {
    markUnsentItems(getTerminal());
    setTerminal({ terminalCode: "", branchId: "", branchName: "" });
  };
  await sell("ours");
  await enqueueOutboxPhysical("tr_kitchenticket", "k1", "insert");
  await recordPendingCashClose({ sessionId: "501", actualCash: 1, note: null, at: "2026-03-01" });

  const other = await startDemoBackend();
  setCustomBaseUrl(other.url);
  leaveTerminal();
  // Same terminal and branch codes, but another merchant's server. The codes alone therefore can't
  // decide who owns an entry.
  setTerminal(terminal);
  expect(await pushUntilEmpty()).toEqual({ sent: 0, failed: 0 });
  // Entries of the first merchant aren't just held back but also hidden from the lists and counts
  // while the device is bound to the second.
  expect([listUnsent(), await countPhysicalQueue()]).toEqual([[], 0]);
  const close = expect.objectContaining({ sessionId: "501" });
  expect(await loadPendingCashCloses()).not.toContainEqual(close);
  await sell("theirs", { salesNum: "S2" });
  leaveTerminal();

  setCustomBaseUrl(backend.url);
  setTerminal(terminal);
  signIn(backend);
  expect(listUnsent()).toHaveLength(1);
  const moved = await startDemoBackend();
  // Only the address changes here and the terminal is never left, so this is still the same
  // merchant and its entries go to the new address.
  setCustomBaseUrl(moved.url);
  signIn(moved);
  expect(await loadPendingCashCloses()).toContainEqual(close);
  await pushUntilEmpty();
  const booked = ({ merchant }: DemoBackend) =>
    merchant.orders.filter(({ source }) => source === "POS");
  // The sale "ours" arrives at the new address alone, and "theirs" is booked nowhere, because its
  // merchant wasn't bound again.
  expect([other, backend, moved].map((each) => booked(each).length)).toEqual([0, 0, 1]);
  expect(await countPhysicalQueue()).toBe(0);
  // This closing is still pending, and beforeEach doesn't clear such closings, so it would show up
  // in later tests.
  await dropPendingCashClose({ sessionId: "501" });
  await other.close();
  await moved.close();
});

test("entries that can't be sent are counted only once, and don't stop the run", async () => {
  setCachedMerchantType("SERVICE");
  const items = [
    await sell("c1"),
    queueOperation("pos-refund", { serverId: "abc" }),
    queueOperation("be-cash-move", { type: "PAID_IN", amount: 1, reason: "x" }),
    queueOperation("no-such-thing"),
  ];
  // Four failures in a row, but the run still reaches the last entry: failures that say nothing
  // about the connection don't count towards the limit of three.
  expect(await pushAll()).toEqual({ sent: 0, failed: 4 });
  // Reset before the checks, so that a failing one doesn't affect later tests. It also allows the
  // DINE_IN sale to be sent below.
  setCachedMerchantType("RESTAURANT");
  expect(items.map(({ note }) => note)).toEqual([
    "Mode DINE_IN unsupported for SERVICE merchant - needs backend (BLOCKED).",
    "posWire: tanpa id order server (BLOCKED, bukan kirim buta)",
    "beWorkforce: tanpa id sesi kas server + tanpa open tertunda",
    "Kept on this device - the server has no route for this data yet.",
  ]);
  // The sale is sent now. The other three still can't be, but they were counted before and aren't
  // reported again.
  expect(await pushAll()).toEqual({ sent: 1, failed: 0 });
});

test("all unsent entries are kept, and the newest of the sent ones", async () => {
  const make = (count: number, fields: Partial<OutboxItem>): OutboxItem[] =>
    Array.from({ length: count }, (_, index) => {
      const id = `${fields.payload?.op}-${index}`;
      return { id, kind: "other", payload: {}, createdAt: "2026", status: "gagal", ...fields };
    });
  const done = make(150, { payload: { op: "view" }, status: "terkirim" });
  // Entries marked as refused aren't tried again, which is why the push below counts nothing.
  const refunds = make(10, { payload: { op: "pos-refund", serverId: "abc" }, isRefused: true });
  keepOnlyItems([...done, ...refunds]);
  expect(await pushAll()).toEqual({ sent: 0, failed: 0 });
  // Of 150 sent entries the last 100 remain, those with index 50 to 149. The unsent ones come
  // first in the list.
  expect(listOutbox()).toEqual([...refunds, ...done.slice(50)]);
});

test("a long queue isn't stored again after every sale", async () => {
  for (let id = 0; id < 60; id += 1) await sell(`c${id}`, { salesNum: `S${id}` });
  // Stores what was queued so far, so that the spy sees just the writes of the push.
  await persistOutbox();
  const storing = jest.spyOn(keyValue, "setItem");
  expect(await pushAll()).toEqual({ sent: 60, failed: 0 });
  // The whole list is stored under one key, so writing it after each sale would mean 60 writes of
  // a long list.
  const lists = storing.mock.calls.filter(([key]) => key === "tamboru.sync.outbox");
  expect(lists.length).toBeLessThan(5);
});

test("a second push joins the first, and a device without a server can't push", async () => {
  const run = pushAll();
  // Compares the promises themselves: the second call must return the running push, not start one
  // that could send entries twice.
  expect(pushAll()).toBe(run);
  await run;
  setCustomBaseUrl("");
  // The error arrives as a rejected promise. The next call gives a different error, so a failed
  // push isn't kept as the running one.
  await expect(pushAll()).rejects.toThrow("Server not configured");
  setServerEnv("prod");
  await expect(pushAll()).rejects.toThrow("Pilih Server Custom");
});
