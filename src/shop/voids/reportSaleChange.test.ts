import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { bindDevice, connectDevice, signIn } from "../../../tests/unit/device";
import { countDirtyRows } from "../../backend/outbox/changedRows";
import { isBeingSentDirectly } from "../../backend/outbox/directSends";
import { staysOnDevice } from "../../backend/outbox/localRows";
import {
  isUnsent,
  keepOnlyItems,
  listOutbox,
  persistOutbox,
  queueStoredEntries,
} from "../../backend/outbox/outbox";
import {
  createTransactionOutbox,
  type TransactionOutbox,
} from "../../backend/outbox/transactionOutbox";
import { initDb, queryFirst, run, type Statements, withTransaction } from "../../base/db/database";
import { readRecord } from "../../base/reading";
import { unitStore } from "../../platform/keyValue.unit";
import { pullMaster } from "../../sync/pull/pullMaster";
import { pushAll } from "../../sync/push/push";
import { pushUntilEmpty } from "../../sync/push/pushUntilEmpty";
import { burnVoucherAtTerminal } from "../sales/burn";
import { saveAndQueueSale } from "../sales/saleWriter";
import { registerServerTxnKey } from "../sales/serverOrderId";
import { returnVouchersOfSale } from "../sales/voucherReturns";
import { isVoidQueued, retryVoid } from "./queuedVoids";
import {
  onSaleReportEnded,
  reportSaleChange,
  type SaleChange,
  type VoidReport,
  writePaymentCorrectionReport,
  writeVoidReport,
} from "./reportSaleChange";
import type { AskForPin } from "./voidBackendOrder";
import { persistVoid, persistVoidDb } from "./voidSale";

const FINISH = "POST order/finish";
const CANCEL = "POST api/merchant/orders/{id}/cancel";
const VOID = "POST api/merchant/orders/{id}/void";
const REFUND = "POST api/merchant/orders/pos/refund";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  keepOnlyItems([]);
  await initDb();
  const tables = ["saleshead", "salesmenu", "salespayment", "salesvoucherusage", "kvoprocessqueue"];
  for (const table of tables) await run(`DELETE FROM tr_${table}`);
});
afterEach(() => backend.close());

async function reportChange(
  writeReport: (outbox: TransactionOutbox, tx: Statements) => Promise<SaleChange>,
  promptPin?: AskForPin,
): Promise<void> {
  const change = await withTransaction((tx) => writeReport(createTransactionOutbox(tx), tx));
  await reportSaleChange(change, promptPin);
}
const reportVoid = (report: VoidReport, promptPin?: AskForPin) =>
  reportChange((outbox, tx) => writeVoidReport(report, false, outbox, tx), promptPin);
const reportPayChange = (salesNum: string, method: string) =>
  reportChange((outbox) => writePaymentCorrectionReport(salesNum, method, outbox));

const noPin = async () => null;
const wholeVoid = { salesNum: "S1", reason: "Salah input", approver: "7" };
const change = (fields: string) => run(`UPDATE tr_saleshead SET ${fields} WHERE salesNum = 'S1'`);
const listQueued = () => listOutbox().filter((item) => isUnsent(item) && !item.payload.table);
const listPaths = () => backend.requests.map(({ path }) => path);
const listPosOrders = () => backend.merchant.orders.filter(({ source }) => source === "POS");
const getOwnerPin = () =>
  backend.merchant.staff.find(({ role }) => role === "Merchant Owner")?.pin ?? "";

/** Books a sale of 100,000 in cash. */
async function sell(): Promise<void> {
  const items = [{ id: "custom-1", name: "Tumpeng", basePrice: 100_000, qty: 1 }];
  const sale = { method: "Tunai", salesNum: "S1", clientId: "c1", grandTotal: 100_000, items };
  await saveAndQueueSale(sale);
}

async function sellAndPush(): Promise<void> {
  await sell();
  await pushAll();
  await pushAll();
  backend.requests.length = 0;
}

test("if the backend refuses to cancel an order, the order is voided, then refunded, and the refund is queued after a timeout", async () => {
  await run("INSERT INTO tr_saleshead (salesNum, onlineOrderId) VALUES ('S1', '57')");
  backend.answerNext(CANCEL, { status: 422, body: { code: "ORDER_COMPLETED" } });
  backend.answerNext(VOID, { status: 422, body: { code: "PAYMENT_CAPTURED" } });
  backend.answerNext(REFUND, { drop: "before" });
  await reportVoid(wholeVoid);
  const orders = "api/merchant/orders";
  expect(listPaths()).toEqual([
    "order/finish",
    `${orders}/57/cancel`,
    `${orders}/57/void`,
    `${orders}/pos/refund`,
  ]);
  const [report, , , refund] = backend.requests.map(({ body }) => readRecord(body));
  const reason = "Salah input";
  expect(report).toMatchObject({ action: "void", no: "S1", orderId: 57, reason, approvedBy: "7" });
  expect(listQueued()).toMatchObject([
    { id: refund?.idempotencyKey, payload: { op: "pos-refund" } },
  ]);
});

test("a backend that refuses the order id with a change gets the change without it", async () => {
  await sellAndPush();
  const haveOrderId = () => backend.requests.map(({ body }) => "orderId" in readRecord(body));
  const refusal = { status: 400, body: { error: "VALIDATION_ERROR" } };
  backend.answerNext(FINISH, refusal);
  await reportPayChange("S1", "QRIS");
  expect([haveOrderId(), listQueued()]).toEqual([[true, false], []]);

  for (const answer of [{ drop: "before" } as const, refusal]) backend.answerNext(FINISH, answer);
  await reportPayChange("S1", "Tunai");
  await pushAll();
  expect([haveOrderId().slice(2), listQueued()]).toEqual([[true, true, false], []]);
});

test.each<[string, ScriptedAnswer]>([
  ["without a network", { drop: "before" }],
  ["with an answer from a proxy", { body: "OK" }],
])("the next push voids the order if the first request failed %s", async (_, answer) => {
  await sellAndPush();
  const endOutage = backend.answerAlways("*", answer);
  await change("status = 'void', grandTotal = 0");
  await reportVoid(wholeVoid);
  expect(isVoidQueued("S1")).toBe(true);
  endOutage();
  backend.answerNext(VOID, { body: {} });
  await pushAll();
  const steps = listPaths().filter((path) => /cancel|void/.test(path));
  expect(steps.map((path) => path.split("/").at(-1))).toEqual(["cancel", "cancel", "void"]);
  expect(listQueued()).toEqual([]);
});

test("if the backend asks for a manager's PIN, the void stays queued until the right PIN is entered", async () => {
  await sellAndPush();
  await change("status = 'void', grandTotal = 0");
  await reportVoid(wholeVoid, noPin);
  await pushAll();
  expect(isVoidQueued("S1")).toBe(true);
  expect(await retryVoid("S1", async () => "000000")).toBe(false);
  expect(isVoidQueued("S1")).toBe(true);
  expect(await retryVoid("S1", async () => getOwnerPin())).toBe(true);
  expect(isVoidQueued("S1")).toBe(false);
  expect(listQueued()).toEqual([]);
  expect(listPosOrders()).toMatchObject([
    { refunds: [{ amount: 100_000 }], reason: "Salah input" },
  ]);
  await persistOutbox();
  expect([...unitStore.values.values()].join()).not.toContain(getOwnerPin());
});

test.each([
  ["at once", null],
  ["by the next push", { drop: "before" } as const],
])("an order whose id only the backend's answer names is voided %s", async (_, outage) => {
  await sellAndPush();
  // As on another till that hasn't pulled the backend's orders.
  await change("status = 'void', grandTotal = 0, onlineOrderId = NULL");
  const endOutage = outage && backend.answerAlways("*", outage);
  await reportVoid(wholeVoid, async () => getOwnerPin());
  endOutage?.();
  await pushAll();
  // The push has no PIN, so the void stays queued until a user enters one.
  expect(isVoidQueued("S1")).toBe(outage !== null);
  expect(await retryVoid("S1", async () => getOwnerPin())).toBe(true);
  expect(listPosOrders()).toMatchObject([{ refunds: [{ amount: 100_000 }] }]);
  expect(backend.requests.some(({ body }) => "isOrderUnknown" in readRecord(body))).toBe(false);
});

test("a void ends if the backend's answer names an order that doesn't exist there", async () => {
  await sellAndPush();
  await change("status = 'void', grandTotal = 0, onlineOrderId = NULL");
  backend.answerAlways(FINISH, { body: { data: { serverId: 99_999 } } });
  await reportVoid(wholeVoid);
  await pushAll();
  expect(listPaths()).toContain("api/merchant/orders/99999/cancel");
  expect(isVoidQueued("S1")).toBe(false);
  expect(listQueued()).toEqual([]);
});

test.each([
  ["the whole sale", () => persistVoidDb("S1", "Salah input", "7", async () => getOwnerPin())],
  ["its only dish", () => persistVoid("S1", [{ id: "custom-1", qty: 1 }], "Salah input", "7")],
])(
  "after the backend has accepted the void of %s, nothing is left to send",
  async (_, voidSale) => {
    const countUnsent = () => countDirtyRows((table) => !staysOnDevice(table));
    const before = await countUnsent();
    await sellAndPush();
    const reportEnded = new Promise<void>((resolve) => onSaleReportEnded(resolve));
    await voidSale();
    await reportEnded;
    await pushAll();
    expect(listPosOrders()).toMatchObject([{ refunds: [{ amount: 100_000 }] }]);
    expect(await countUnsent()).toBe(before);
  },
);

test("while a user enters the PIN, the void is stored in the outbox, and no push sends it", async () => {
  await sellAndPush();
  await change("status = 'void', grandTotal = 0");
  let enterPin = (_pin: string | null) => {};
  const pinRequested = new Promise<void>((resolve) => {
    void reportVoid(wholeVoid, () => {
      resolve();
      return new Promise((answer) => {
        enterPin = answer;
      });
    });
  });
  await pinRequested;
  const stored = unitStore.values.get("tamboru.sync.outbox") ?? "";
  expect(stored.match(/"ofVoid":true/g)).toHaveLength(1);
  expect(isVoidQueued("S1")).toBe(false);
  backend.requests.length = 0;
  await pushAll();
  expect(listPaths()).toEqual([]);
  enterPin(null);
});

test("an unsent sale is sent with its payment before a dish of it is voided", async () => {
  await sell();
  const voidLines = [{ id: "custom-1", qty: 1 }];
  await change("grandTotal = 60000");
  await run("INSERT INTO tr_salespayment (id, salesNum, amount) VALUES ('r', 'S1', -40000)");
  await reportVoid({ ...wholeVoid, voidLines });
  expect(listPaths()).toEqual([]);
  backend.answerNext("POST api/merchant/orders/pos", { status: 422 });
  await pushAll();
  expect(listPaths()).toEqual(["api/merchant/orders/pos"]);
  await pushUntilEmpty();
  const orders = "api/merchant/orders/pos";
  expect(listPaths().slice(1)).toEqual([orders, `${orders}/payment`, "order/finish"]);
  expect(backend.requests[3]?.body).toMatchObject({ salesNum: "S1", voidLines });
  expect(listPosOrders()).toMatchObject([
    { payments: [{ method: "CASH_ON_COUNTER", amount: 100_000 }] },
  ]);
});

test("a sale that was voided before it was sent is created and cancelled in the backend", async () => {
  await sell();
  // Another till's order has the same number.
  registerServerTxnKey("S1", 1201);
  await change("status = 'void', grandTotal = 0");
  await reportVoid(wholeVoid);
  await pushAll();
  await pushAll();
  expect(listPosOrders()).toMatchObject([{ status: "CANCELLED", payments: [] }]);
  expect(backend.merchant.orders.find(({ id }) => id === 1201)?.status).toBe("PENDING");
  expect(listQueued()).toEqual([]);
});

test("a void cancels the sale's own order, even if another order has its number", async () => {
  await run("INSERT INTO tr_saleshead (salesNum, onlineOrderId) VALUES ('S1', '1202')");
  registerServerTxnKey("S1", 1201);
  registerServerTxnKey("TO-1203", 1203);
  await reportVoid(wholeVoid);
  await reportVoid({ ...wholeVoid, salesNum: "TO-1203" });
  const statuses = [1201, 1202, 1203].map(
    (id) => backend.merchant.orders.find((order) => order.id === id)?.status,
  );
  expect(statuses).toEqual(["PENDING", "CANCELLED", "CANCELLED"]);
});

test("if the app ends right after a void, the next start reports the void", async () => {
  await sellAndPush();
  const endOutage = backend.answerAlways("*", { drop: "before" });
  expect(await persistVoidDb("S1", "Salah input")).toEqual({ ok: true });
  // Ends the app: the outbox in memory is lost.
  while (isBeingSentDirectly(listQueued()[0]?.id ?? "")) await new Promise(setImmediate);
  keepOnlyItems([]);
  endOutage();
  await queueStoredEntries();
  backend.requests.length = 0;
  backend.answerNext(VOID, { body: {} });
  await pushAll();
  expect(listPaths().filter((path) => /orders/.test(path))).toEqual([
    expect.stringMatching(/cancel$/),
    expect.stringMatching(/void$/),
  ]);
  expect(backend.merchant.saleChanges).toMatchObject([{ action: "void", no: "S1" }]);
  keepOnlyItems([]);
  await queueStoredEntries();
  expect(listOutbox()).toEqual([]);
});

test("corrections of a payment method are sent in their order", async () => {
  await run("INSERT INTO tr_saleshead (salesNum) VALUES ('S1')");
  backend.answerNext(FINISH, { status: 200, body: { success: false } });
  await reportPayChange("S1", "QRIS");
  await reportPayChange("S1", "EDC");
  await pushAll();
  await reportPayChange("S1", "Debit");
  const methods = backend.requests.map(({ body }) => readRecord(body).method);
  expect(methods).toEqual(["QRIS", "QRIS", "EDC", "Debit"]);
  expect(listQueued()).toEqual([]);
  expect(await queryFirst("SELECT syncDate FROM tr_saleshead")).toEqual({
    syncDate: expect.any(String),
  });
});

describe("a voucher of a void sale", () => {
  const readVoucher = () => queryFirst("SELECT quota, status FROM ms_voucher");
  const voucher = () => backend.merchant.floor.vouchers.find(({ code }) => code === "LEMBAYUNG");
  const spend = (orderClientId: string) =>
    burnVoucherAtTerminal({ code: "LEMBAYUNG", orderClientId });
  const voidSale = () =>
    reportChange(async (outbox, tx) => {
      await returnVouchersOfSale("S1", outbox, tx);
      return writeVoidReport(wholeVoid, false, outbox, tx);
    });

  beforeEach(async () => {
    bindDevice(backend);
    signIn(backend);
    await run("DELETE FROM ms_voucher");
    await pullMaster(["voucher"]);
    await run(
      `INSERT INTO tr_salesvoucherusage (id, salesNum, client_id, voucherCode, status)
       VALUES ('u', 'S1', 'c1', 'lembayung', 'burn')`,
    );
  });

  test("is released by the next push if the backend can't be reached", async () => {
    await spend("c1");
    expect(voucher()?.quota).toBe(0);
    backend.answerNext("POST api/v1/terminals/{id}/vouchers/release", { drop: "before" });
    await voidSale();
    while (isBeingSentDirectly(listQueued()[0]?.id ?? "")) await new Promise(setImmediate);
    expect(voucher()?.quota).toBe(0);
    await pushAll();
    expect(voucher()?.quota).toBe(1);
    expect(listQueued()).toEqual([]);
  });

  test("stays used if another till has used it up", async () => {
    Object.assign(voucher() ?? {}, { quota: 0 });
    await spend("c1");
    // The first pull fetches the voucher. The second one finds nothing new.
    await pullMaster(["voucher"]);
    await pullMaster(["voucher"]);
    await voidSale();
    await pushAll();
    await pullMaster(["voucher"]);
    expect(await readVoucher()).toEqual({ quota: 0, status: "used" });
  });
});
