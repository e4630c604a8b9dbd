/**
 * Routes of the merchant's backend fail, for a while or all day. What doesn't depend on them must
 * still arrive, and cash must be booked in the right drawer.
 */

import type { DemoBackend } from "../../demo/backend";
import { expectedCash as expectedCashInBackend } from "../../demo/cashRegister";
import type { RouteOrAll } from "../../demo/faults";
import { connectDevice, signIn } from "../../tests/unit/device";
import { clearFailedTries, failureKeysOfItem, retryTiming } from "../backend/outbox/failedTries";
import { enqueueOutbox, keepOnlyItems, listOutbox } from "../backend/outbox/outbox";
import { findUnsentItems } from "../backend/outbox/unsentItems";
import { exec, initDb } from "../base/db/database";
import { uuidv7 } from "../base/ids";
import { saveSession } from "../session/session";
import { holdSession } from "../session/sessionHold";
import { saveExpenseEntry } from "../shop/expenses/saveExpenseEntry";
import { persistTopup } from "../shop/members/topUp";
import { saveAndQueueSale } from "../shop/sales/saleWriter";
import { clockWithPin } from "../shop/shifts/attendance";
import { closeShift } from "../shop/shifts/closeShift";
import { flushPendingCashCloses } from "../shop/shifts/flushCashCloses";
import { openShift } from "../shop/shifts/openShift";
import { loadShiftCash } from "../shop/shifts/shiftCash";
import { persistVoid } from "../shop/voids/voidSale";
import { savePinHash } from "../staff/pins/pinRecords";
import { refreshTables } from "../sync/pull/refreshTables";
import { pushAll } from "../sync/push/push";
import { pushTiming } from "../sync/push/pushTiming";
import "./wiring";

const PIN = "222333";
let backend: DemoBackend;
beforeAll(async () => {
  await initDb();
  await exec("INSERT INTO ms_posuser (id, username) VALUES ('2', 'bima')");
  await savePinHash("2", PIN);
  Object.assign(pushTiming, { betweenItemsMs: 0, answerMs: 1000 });
  retryTiming.betweenTriesMs = 0;
});
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  for (const table of ["shiftlog", "saleshead", "salespayment", "kvoprocessqueue"])
    await exec(`DELETE FROM tr_${table}`);
  await clockWithPin(PIN, "in");
  for (const item of listOutbox()) clearFailedTries(failureKeysOfItem(item));
  keepOnlyItems([]);
});
afterEach(() => backend.close());

async function sell(total: number): Promise<string> {
  const items = [1, 2].map((n) => ({
    id: `custom-${n}`,
    name: "Kopi",
    basePrice: total / 2,
    qty: 1,
  }));
  const sale = { method: "Tunai", grandTotal: total, cash: total, clientId: uuidv7(), items };
  return (await saveAndQueueSale(sale)).salesNum;
}

/**
 * Works one shift: five sales with one voided dish each, a sixth sale, a top-up, an expense and the
 * final count.
 */
async function workShift(openingCash: number): Promise<void> {
  await openShift({ pin: PIN, openingCash, note: "" });
  for (let n = 0; n < 5; n += 1)
    await persistVoid(await sell(20_000), [{ id: "custom-1", qty: 1 }], "Salah input");
  await sell(30_000);
  await persistTopup({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  const expense = { account: "Bahan", note: "Es batu", photo: "", amount: -10_000 };
  await saveExpenseEntry({ ...expense, kind: "EXPENSE" });
  const cash = await loadShiftCash();
  await closeShift({ pin: PIN, cash, countedCash: openingCash + 120_000, note: "" });
}

const countArrived = () => {
  const { cashRegister, orders, floor, received } = backend.merchant;
  const { sessions } = cashRegister;
  return {
    drawers: sessions.length,
    counts: sessions.filter(({ actualCash }) => actualCash !== undefined).length,
    sales: orders.filter(({ source }) => source === "POS").length,
    paid: orders.filter(({ paymentStatus }) => paymentStatus === "PAID").length,
    topUps: received.filter(({ path }) => path.endsWith("/topup")).length,
    expenses: floor.expenses.length,
  };
};

const ALL_ARRIVED = { drawers: 2, counts: 2, sales: 12, paid: 12, topUps: 2, expenses: 2 };

test.each<[RouteOrAll, Partial<typeof ALL_ARRIVED>]>([
  ["POST order/finish", {}],
  ["POST api/merchant/orders/pos", { sales: 0, paid: 0 }],
  ["POST api/merchant/orders/pos/payment", { paid: 0 }],
  ["POST api/merchant/cash-registers/sessions", { drawers: 0, counts: 0 }],
  ["POST api/merchant/cash-registers/sessions/{sessionId}/close", { counts: 0 }],
  ["POST member-deposit-withdrawal/topup", { topUps: 0 }],
  ["POST v1/push/branch-expenses", { expenses: 0 }],
  ["POST api/merchant/workforce/shifts/clock-in", {}],
])(
  "everything that doesn't depend on one route arrives although that route always fails: %s",
  async (route, missing) => {
    const endFailure = backend.answerAlways("*", { drop: "before" });
    await workShift(100_000);
    await workShift(50_000);
    endFailure();
    backend.answerAlways(route, { status: 500 });
    await pushRepeatedly(12);
    expect(countArrived()).toEqual({ ...ALL_ARRIVED, ...missing });
  },
);

test.each<RouteOrAll>([
  "POST order/finish",
  "POST api/merchant/orders/pos/payment",
  "POST api/merchant/cash-registers/sessions",
])(
  "each drawer gets its own cash although requests to %s time out again and again",
  async (route) => {
    const endFailure = backend.answerAlways("*", { drop: "before" });
    await workShift(100_000);
    await workShift(50_000);
    endFailure();
    const endTimeouts = backend.answerAlways(route, { drop: "before" });
    await pushRepeatedly(6);
    endTimeouts();
    await pushRepeatedly(4);
    expect(countArrived()).toEqual(ALL_ARRIVED);
    expect(listBackendDrawerCash()).toEqual([220_000, 170_000]);
  },
);

test("when the backend never accepts the opening of one drawer, the next drawer's top-up doesn't go to the former one", async () => {
  let endFailure = backend.answerAlways("*", { drop: "before" });
  await openShift({ pin: PIN, openingCash: 100_000, note: "" });
  await closeShift({ pin: PIN, cash: await loadShiftCash(), countedCash: 100_000, note: "" });
  const { fetch } = globalThis;
  const failing = jest.spyOn(globalThis, "fetch").mockImplementation(async (address, request) => {
    const isFirstOpening = String(request?.body).includes('"openingCash":100000');
    return isFirstOpening ? new Response("{}", { status: 500 }) : fetch(address, request);
  });
  endFailure();
  await pushRepeatedly(5);
  endFailure = backend.answerAlways("*", { drop: "before" });
  await openShift({ pin: PIN, openingCash: 50_000, note: "" });
  await persistTopup({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  endFailure();
  await pushRepeatedly(4);
  failing.mockRestore();
  expect(listBackendDrawerCash()).toEqual([100_000]);
});

test("when the session is refused while an order is open, the drawers are sent after the next sign-in", async () => {
  const endFailure = backend.answerAlways("*", { drop: "before" });
  await workShift(100_000);
  await workShift(50_000);
  endFailure();
  const releaseSession = holdSession();
  saveSession({ ...signIn(backend), authToken: "expired", refreshToken: "expired" });
  await pushRepeatedly(12);
  signIn(backend);
  releaseSession();
  await pushRepeatedly(4);
  expect(listBackendDrawerCash()).toEqual([220_000, 170_000]);
});

test("all sales arrive in the right drawer although the tablet's clock was a day ahead in the first shift", async () => {
  const endFailure = backend.answerAlways("*", { drop: "before" });
  await workShift(100_000);
  const ahead = new Date(Date.now() + 86_400_000).toISOString();
  for (const item of listOutbox()) item.createdAt = ahead;
  await exec(`UPDATE tr_kvoprocessqueue SET createdAt = '${ahead}'`);
  await workShift(50_000);
  endFailure();
  await pushRepeatedly(4);
  expect(countArrived()).toEqual(ALL_ARRIVED);
  expect(listBackendDrawerCash()).toEqual([220_000, 170_000]);
});

test("a drawer that the backend never opens doesn't hold up the next shift, even with petty cash", async () => {
  const endFailure = backend.answerAlways("*", { drop: "before" });
  await openShift({ pin: PIN, openingCash: 100_000, note: "" });
  const [opening] = findUnsentItems("be-cash-open");
  if (opening) opening.payload.openingCash = -1;
  const ice = { account: "Bahan", note: "Es batu", photo: "", amount: -10_000 };
  await saveExpenseEntry({ ...ice, kind: "PETTY_CASH" });
  await closeShift({ pin: PIN, cash: await loadShiftCash(), countedCash: 90_000, note: "" });
  await workShift(50_000);
  endFailure();
  await pushRepeatedly(4);
  expect(countArrived()).toEqual({
    drawers: 1,
    counts: 1,
    sales: 6,
    paid: 6,
    topUps: 1,
    expenses: 2,
  });
});

test("when dishes of one sale are refunded in two shifts, each refund is taken from its own drawer", async () => {
  const endFailure = backend.answerAlways("*", { drop: "before" });
  await openShift({ pin: PIN, openingCash: 100_000, note: "" });
  const salesNum = await sell(20_000);
  await persistVoid(salesNum, [{ id: "custom-1", qty: 1 }], "Salah input");
  await closeShift({ pin: PIN, cash: await loadShiftCash(), countedCash: 110_000, note: "" });
  await openShift({ pin: PIN, openingCash: 50_000, note: "" });
  await persistVoid(salesNum, [{ id: "custom-2", qty: 1 }], "Komplain");
  endFailure();
  await pushRepeatedly(5);
  expect(listBackendDrawerCash()).toEqual([110_000, 40_000]);
});

test("a dish that was sold in an earlier shift is refunded from the present drawer", async () => {
  let endFailure = backend.answerAlways("*", { drop: "before" });
  await openShift({ pin: PIN, openingCash: 100_000, note: "" });
  const salesNum = await sell(20_000);
  endFailure();
  await pushRepeatedly(3);
  endFailure = backend.answerAlways("*", { drop: "before" });
  // This refund is still unsent, so the next drawer isn't opened in the backend yet.
  await persistVoid(await sell(20_000), [{ id: "custom-1", qty: 1 }], "Salah input");
  await closeShift({ pin: PIN, cash: await loadShiftCash(), countedCash: 130_000, note: "" });
  await openShift({ pin: PIN, openingCash: 50_000, note: "" });
  await persistVoid(salesNum, [{ id: "custom-1", qty: 1 }], "Komplain");
  endFailure();
  await pushRepeatedly(5);
  expect(listBackendDrawerCash()).toEqual([130_000, 40_000]);
});

test.each([
  { status: 503, betweenTriesMs: 60_000 },
  { status: 429, betweenTriesMs: 0 },
])(
  "sales go to the right drawer although the backend can't open it for a while: %j",
  async (trouble) => {
    retryTiming.betweenTriesMs = trouble.betweenTriesMs;
    let endFailure = backend.answerAlways("*", { drop: "before" });
    await openShift({ pin: PIN, openingCash: 100_000, note: "" });
    endFailure();
    const route = "POST api/merchant/cash-registers/sessions";
    endFailure = backend.answerAlways(route, { status: trouble.status });
    for (let guest = 0; guest < 4; guest += 1) {
      await sell(20_000);
      await pushRepeatedly(2);
    }
    endFailure();
    await pushRepeatedly(3);
    retryTiming.betweenTriesMs = 0;
    expect(listBackendDrawerCash()).toEqual([180_000]);
  },
);

test("the next shift's payments arrive although the backend never accepts member deposits", async () => {
  const endFailure = backend.answerAlways("*", { drop: "before" });
  await openShift({ pin: PIN, openingCash: 100_000, note: "" });
  for (const spent of ["D1", "D2", "D3"]) await enqueueOutbox("tr_memberdeposit", spent, "insert");
  await persistTopup({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  await closeShift({ pin: PIN, cash: await loadShiftCash(), countedCash: 150_000, note: "" });
  await openShift({ pin: PIN, openingCash: 50_000, note: "" });
  await sell(30_000);
  endFailure();
  backend.answerAlways("POST member-deposit-withdrawal/topup", { status: 503 });
  await pushRepeatedly(12);
  expect(countArrived()).toMatchObject({ drawers: 2, paid: 1 });
});

const PAYMENT = "POST api/merchant/orders/pos/payment";

test.each<{ when: string; spoil: () => void; isIdle: boolean }>([
  { when: "even after a renewal", spoil: () => {}, isIdle: true },
  { when: "and doesn't answer after a renewal", spoil: dropSecondPayments, isIdle: true },
  {
    when: "while it can't be renewed",
    spoil: () => backend.answerAlways("POST api/v1/auth/terminal-refresh", { status: 503 }),
    isIdle: false,
  },
])("a route that always refuses the session $when doesn't hold up the rest", async (trouble) => {
  const endFailure = backend.answerAlways("*", { drop: "before" });
  await workShift(100_000);
  await workShift(50_000);
  endFailure();
  const releaseSession = holdSession();
  backend.answerAlways(PAYMENT, { status: 401 });
  trouble.spoil();
  for (let run = 0; run < 16; run += 1) {
    if (!trouble.isIdle) await sell(10_000);
    await pushRepeatedly(1);
  }
  releaseSession();
  jest.restoreAllMocks();
  const sales = ALL_ARRIVED.sales + (trouble.isIdle ? 0 : 16);
  expect(countArrived()).toEqual({ ...ALL_ARRIVED, sales, paid: 0 });
  expect(findUnsentItems("pos-settle")).toHaveLength(sales);
});

/** Cuts the connection whenever a payment is sent again after an answer. */
function dropSecondPayments(): void {
  const { fetch } = globalThis;
  let hasAnswered = false;
  jest.spyOn(globalThis, "fetch").mockImplementation(async (address, request) => {
    if (!String(address).endsWith("orders/pos/payment")) return fetch(address, request);
    hasAnswered = !hasAnswered;
    if (!hasAnswered) throw new Error("The connection is lost.");
    return fetch(address, request);
  });
}

const listBackendDrawerCash = () =>
  backend.merchant.cashRegister.sessions.map((drawer) =>
    expectedCashInBackend(drawer, backend.merchant),
  );

async function pushRepeatedly(runs: number): Promise<void> {
  for (let run = 0; run < runs; run += 1) {
    await pushAll();
    await flushPendingCashCloses();
    // An idle till refreshes its tables from time to time.
    await refreshTables();
  }
}
