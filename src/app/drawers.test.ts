/** The drawers of a whole day at the till, while the backend can be reached only now and then. */

import type { DemoBackend } from "../../demo/backend";
import { expectedCash as expectedCashInBackend } from "../../demo/cashRegister";
import { connectDevice, signIn } from "../../tests/unit/device";
import { waitUntilQuiet } from "../../tests/unit/waitUntilQuiet";
import { enqueueOutboxPhysical } from "../backend/outbox/changedRows";
import { isUnsent, keepOnlyItems, listOutbox, queueStoredEntries } from "../backend/outbox/outbox";
import { listStoredEntries, storeEntry } from "../backend/outbox/storedEntries";
import { exec, getDb, initDb } from "../base/db/database";
import { setLang } from "../base/i18n/language";
import { uuidv7 } from "../base/ids";
import { removeItem } from "../base/store";
import { setTerminal } from "../session/binding";
import {
  clearPendingReviewSid,
  getCashSessionId,
  getPendingReviewSid,
} from "../shop/drawer/cashSession";
import { saveExpenseEntry } from "../shop/expenses/saveExpenseEntry";
import { persistDeposit, persistTopup } from "../shop/members/topUp";
import { appendGroupPayment } from "../shop/sales/groupPayment";
import { saveAndQueueSale } from "../shop/sales/saleWriter";
import { clockWithPin } from "../shop/shifts/attendance";
import { closeShift } from "../shop/shifts/closeShift";
import { approveCount } from "../shop/shifts/countReview";
import { flushPendingCashCloses } from "../shop/shifts/flushCashCloses";
import { openShift } from "../shop/shifts/openShift";
import { loadPendingCashCloses } from "../shop/shifts/pendingCashCloses";
import {
  createCashMoveEntry,
  createClosingEntries,
  sendCashMove,
} from "../shop/shifts/sendShiftChanges";
import { calculateExpectedCash, loadShiftCash } from "../shop/shifts/shiftCash";
import { clockInBe } from "../shop/shifts/workforce";
import { retryVoid } from "../shop/voids/queuedVoids";
import { persistVoidDb } from "../shop/voids/voidSale";
import { savePinHash } from "../staff/pins/pinRecords";
import { pushAll } from "../sync/push/push";
import { pushTiming } from "../sync/push/pushTiming";
import { pushUntilEmpty } from "../sync/push/pushUntilEmpty";
import "./wiring";

let backend: DemoBackend;
beforeAll(async () => {
  setLang("en");
  await initDb();
  await exec("INSERT INTO ms_posuser (id, username) VALUES ('2', 'bima')");
  await savePinHash("2", "222333");
});
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  await exec("DELETE FROM tr_shiftlog; DELETE FROM tr_saleshead; DELETE FROM tr_salespayment");
  await clearPendingReviewSid();
  keepOnlyItems([]);
  await clockWithPin("222333", "in");
  keepOnlyItems([]);
  pushTiming.betweenItemsMs = 0;
});
afterEach(async () => {
  await backend.close();
});

const listBackendDrawers = () =>
  backend.merchant.cashRegister.sessions.map(({ openingCash, actualCash, status }) => ({
    openingCash,
    actualCash,
    status,
  }));

async function open(openingCash: number): Promise<void> {
  const result = await openShift({ pin, openingCash, note: "" });
  expect(result).toEqual({ ok: true });
  await waitUntilQuiet(backend);
}

async function close(countedCash: number): Promise<void> {
  const cash = await loadShiftCash();
  expect(await closeShift({ pin, cash, countedCash, note: "" })).toEqual({ ok: true });
  await waitUntilQuiet(backend);
}

async function sell(total: number): Promise<string> {
  const items = [{ id: "custom-1", name: "Kopi", basePrice: total, qty: 1 }];
  const sale = { method: "Tunai", grandTotal: total, cash: total, clientId: uuidv7(), items };
  const { salesNum } = await saveAndQueueSale(sale);
  return salesNum;
}

/**
 * A supervisor's PIN (Ratna's), which the backend accepts. During an outage, the cashier's own PIN
 * (Bima's) is used.
 */
let pin = "111222";

function cutNetwork(): () => void {
  const restoreNetwork = backend.answerAlways("*", { drop: "before" });
  pin = "222333";
  return () => {
    pin = "111222";
    restoreNetwork();
  };
}

test("shifts that were worked during an outage arrive with their counts", async () => {
  const restoreNetwork = cutNetwork();
  await open(100_000);
  await sell(97_700);
  await close(197_700);
  await open(50_000);
  restoreNetwork();
  backend.answerNext("POST api/merchant/cash-registers/sessions/{sessionId}/close", {
    drop: "before",
  });
  // Three runs: for the sale, for its payment, and for the count whose request got lost.
  for (const _ of [1, 2, 3]) {
    await pushAll();
    await waitUntilQuiet(backend);
  }
  expect(listBackendDrawers()).toEqual([
    { openingCash: 100_000, actualCash: 197_700, status: "CLOSED" },
    { openingCash: 50_000, actualCash: undefined, status: "OPEN" },
  ]);
  expect(await getCashSessionId()).toBe("502");
  expect(await loadPendingCashCloses()).toEqual([]);
});

test("a new shift gets a drawer of its own although yesterday's count is still unsent", async () => {
  const restoreNetwork = cutNetwork();
  await open(100_000);
  await close(300_000);
  restoreNetwork();
  await open(50_000);
  await pushAll();
  await waitUntilQuiet(backend);
  expect(listBackendDrawers()).toEqual([
    { openingCash: 100_000, actualCash: 300_000, status: "PENDING_REVIEW" },
    { openingCash: 50_000, actualCash: undefined, status: "OPEN" },
  ]);
  expect(await getCashSessionId()).toBe("502");
  expect(await getPendingReviewSid()).toBe("501");
});

test("a drawer is opened in the backend even if the app ended before the queue was stored", async () => {
  const restoreNetwork = cutNetwork();
  await open(300_000);
  keepOnlyItems([]);
  restoreNetwork();
  await queueStoredEntries();
  await pushUntilEmpty();
  expect(listBackendDrawers()).toEqual([
    { openingCash: 300_000, actualCash: undefined, status: "OPEN" },
  ]);

  await close(300_000);
  expect(listBackendDrawers()).toEqual([
    { openingCash: 300_000, actualCash: 300_000, status: "CLOSED" },
  ]);
  expect(await listStoredEntries()).toEqual([]);
});

test("a count follows its sales even if the app ended before the count was listed as pending", async () => {
  const restoreNetwork = cutNetwork();
  await open(300_000);
  await sell(97_700);
  const { openShift: shift } = await loadShiftCash();
  await close(397_700);
  await removeItem("tamboru.be.pendingCashCloses");
  const { count } = createClosingEntries({ shiftId: shift?.id ?? "", cash: 397_700, note: "" });
  await storeEntry(count, getDb());
  restoreNetwork();
  await queueStoredEntries();
  await pushUntilEmpty();
  await waitUntilQuiet(backend);
  expect(listBackendDrawers()).toEqual([
    { openingCash: 300_000, actualCash: 397_700, status: "CLOSED" },
  ]);
  expect(await listStoredEntries()).toEqual([]);
});

test("after a count is approved offline, the next one is offered for approval; once the backend has the approvals, none is", async () => {
  for (const counted of [200_000, 300_000]) {
    await open(0);
    await close(counted);
  }
  signIn(backend, "ratna");
  const restoreNetwork = cutNetwork();
  await approveCount("501", "Ya");
  expect(await getPendingReviewSid()).toBe("502");
  await approveCount("502", "Ya");
  expect(await getPendingReviewSid()).toBe("501");
  restoreNetwork();
  await pushUntilEmpty();
  expect(await getPendingReviewSid()).toBeNull();
  expect(listBackendDrawers()).toMatchObject([{ status: "CLOSED" }, { status: "CLOSED" }]);
});

test("a shift's takings by payment method are sent only once", async () => {
  await open(300_000);
  await sell(97_700);
  await close(397_700);
  await pushUntilEmpty();
  const shiftPushes = backend.merchant.received.filter(({ path }) => path === "v1/push/shift");
  expect(shiftPushes).toMatchObject([{ body: { table: "tr_shiftlogdetail", op: "insert" } }]);
  expect(listOutbox().filter(isUnsent)).toEqual([]);
});

test("the count is sent after the sales that it includes", async () => {
  await open(300_000);
  await sell(97_700);
  await close(397_700);
  expect(listBackendDrawers()).toEqual([
    { openingCash: 300_000, actualCash: 397_700, status: "CLOSED" },
  ]);
});

test("the count waits for sales and petty cash whose first request failed, whichever queue is sent first", async () => {
  await open(300_000);
  const restoreNetwork = cutNetwork();
  await sell(97_700);
  const move = await createCashMoveEntry(-20_000, "Es batu");
  if (move) await sendCashMove(move);
  await close(377_700);
  restoreNetwork();
  expect(await flushPendingCashCloses()).toMatchObject({ attempted: 0, remaining: 1 });
  await pushUntilEmpty();
  await waitUntilQuiet(backend);
  expect(listBackendDrawers()).toEqual([
    { openingCash: 300_000, actualCash: 377_700, status: "CLOSED" },
  ]);
  expect(backend.merchant.cashRegister.sessions[0]?.movements).toMatchObject([{ amount: 20_000 }]);
});

test("a sale that the backend refuses doesn't hold up the count", async () => {
  await open(300_000);
  await sell(97_700);
  backend.answerAlways("POST api/merchant/orders/pos", { status: 422 });
  await close(397_700);
  expect(listBackendDrawers()).toMatchObject([{ actualCash: 397_700 }]);
});

test("a drawer belongs to the branch in which it was opened", async () => {
  await open(300_000);
  setTerminal({ terminalCode: "FRM1", branchId: "B018", branchName: "Fremantle" });
  expect(await getCashSessionId()).toBeNull();
  pin = "222333";
  await close(300_000);
  pin = "111222";
  expect(listBackendDrawers()).toMatchObject([{ status: "OPEN" }]);
  expect(await loadPendingCashCloses()).toEqual([]);
  setTerminal({ terminalCode: "KMGKSR1", branchId: "B001", branchName: "Kemang" });
  expect(await loadPendingCashCloses()).toMatchObject([{ sessionId: "501", actualCash: 300_000 }]);
});

test.each([
  ["behind", "2001-01-01T00:00:00.000Z"],
  ["ahead", "2035-01-01T00:00:00.000Z"],
])("the expected cash is that of the open shift, even if the clock was %s", async (_, clockIn) => {
  await open(100_000);
  const earlier = await sell(50_000);
  await close(150_000);
  await open(200_000);
  await exec(`UPDATE tr_shiftlog SET clockIn = '${clockIn}' WHERE status = 'open'`);

  await sell(97_700);
  await persistVoidDb(await sell(30_000), "Dobel");
  await persistTopup({ memberId: "MC101", amount: 100_000, method: "Tunai" });
  await persistTopup({ memberId: "MC101", amount: 70_000, method: "QRIS" });
  await persistDeposit({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  const entry = { account: "Bahan", note: "Es batu", photo: "" };
  await saveExpenseEntry({ ...entry, kind: "PETTY_CASH", amount: -15_000 });
  await saveExpenseEntry({ ...entry, kind: "EXPENSE", amount: -20_000 });
  // Two runs: for the sale, then for its payment.
  for (const _ of [1, 2]) {
    await pushAll();
    await waitUntilQuiet(backend);
  }
  const expected = async () => calculateExpectedCash(await loadShiftCash());
  expect(await expected()).toBe(412_700);
  const [, drawer] = backend.merchant.cashRegister.sessions;
  expect(drawer && expectedCashInBackend(drawer, backend.merchant)).toBe(412_700);

  await persistVoidDb(earlier, "Komplain");
  expect(await expected()).toBe(362_700);
});

test("cash moved during an outage is counted at once, and reaches the backend before the count", async () => {
  const restoreNetwork = cutNetwork();
  await open(100_000);
  await persistDeposit({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  const expense = { account: "Bahan", note: "Es batu", photo: "", amount: -20_000 };
  await saveExpenseEntry({ ...expense, kind: "EXPENSE" });
  expect(calculateExpectedCash(await loadShiftCash())).toBe(130_000);
  await close(130_000);
  restoreNetwork();
  await pushAll();
  await waitUntilQuiet(backend);
  const [drawer] = backend.merchant.cashRegister.sessions;
  expect(drawer).toMatchObject({ actualCash: 130_000, status: "CLOSED" });
  expect(drawer && expectedCashInBackend(drawer, backend.merchant)).toBe(130_000);
});

test("a sale that is refunded in the next shift is in the first drawer, and its refund in the second", async () => {
  const restoreNetwork = cutNetwork();
  await open(100_000);
  const salesNum = await sell(25_200);
  await close(125_200);
  await open(100_000);
  await persistVoidDb(salesNum, "Komplain");
  restoreNetwork();
  await pushRepeatedly(4);
  expect(await retryVoid(salesNum, async () => pin)).toBe(true);
  const { sessions } = backend.merchant.cashRegister;
  expect(sessions.map((drawer) => expectedCashInBackend(drawer, backend.merchant))).toEqual([
    125_200, 74_800,
  ]);
});

test("an expense is booked in its own drawer although many other rows are queued", async () => {
  const restoreNetwork = cutNetwork();
  await open(100_000);
  for (let n = 0; n < 210; n += 1) await enqueueOutboxPhysical("tr_voidtrail", `${n}`, "insert");
  const expense = { account: "Bahan", note: "Es batu", photo: "", amount: -20_000 };
  await saveExpenseEntry({ ...expense, kind: "EXPENSE" });
  await close(80_000);
  await open(50_000);
  restoreNetwork();
  // One failed request must not move the expense to the next drawer either.
  backend.answerNext("POST v1/push/branch-expenses", { status: 503 });
  await pushRepeatedly(3);
  const { sessions } = backend.merchant.cashRegister;
  expect(sessions.map((drawer) => expectedCashInBackend(drawer, backend.merchant))).toEqual([
    80_000, 50_000,
  ]);
});

async function pushRepeatedly(runs: number): Promise<void> {
  for (let run = 0; run < runs; run += 1) {
    await pushUntilEmpty();
    await waitUntilQuiet(backend);
  }
}

test("a refused sale that was voided holds up no drawer", async () => {
  await open(300_000);
  backend.answerAlways("POST api/merchant/orders/pos", { status: 422 });
  const salesNum = await sell(97_700);
  await pushRepeatedly(1);
  await persistVoidDb(salesNum, "Ditolak");
  await waitUntilQuiet(backend);
  await close(300_000);
  await open(100_000);
  await pushRepeatedly(1);
  expect(listBackendDrawers()).toMatchObject([{ actualCash: 300_000 }, { status: "OPEN" }]);
});

test("an unsent payment that needs a PIN doesn't hold up the count when its sale is voided in the next shift", async () => {
  await open(300_000);
  const settings = backend.merchant.branches[0]?.posConfig.posBehaviorSettings;
  if (settings) settings.requirePinForPayment = true;
  const salesNum = await sell(97_700);
  await pushRepeatedly(2);
  await close(397_700);
  await open(300_000);
  await persistVoidDb(salesNum, "Salah", undefined, async () => pin);
  await waitUntilQuiet(backend);
  await close(202_300);
  await pushRepeatedly(3);
  expect(listBackendDrawers()).toMatchObject([{ actualCash: 397_700 }, { actualCash: 202_300 }]);
});

test("a count that the backend refuses because of an unpaid order stays in the queue and is sent again", async () => {
  await open(300_000);
  const settings = backend.merchant.branches[0]?.posConfig.posBehaviorSettings;
  if (settings) settings.requirePinForPayment = true;
  await sell(97_700);
  await pushRepeatedly(2);
  await close(397_700);
  expect(listBackendDrawers()).toMatchObject([{ status: "OPEN" }]);
  const [held] = await loadPendingCashCloses();
  expect(held).toMatchObject({ actualCash: 397_700, hasOpenOrders: true });
  if (settings) settings.requirePinForPayment = false;
  await pushRepeatedly(2);
  expect(listBackendDrawers()).toMatchObject([{ actualCash: 397_700, status: "CLOSED" }]);
});

test("a drawer is opened with the first push although the clock was set back after the opening", async () => {
  const restoreNetwork = cutNetwork();
  await open(300_000);
  const hourAhead = new Date(Date.now() + 3_600_000).toISOString();
  for (const item of listOutbox()) item.createdAt = hourAhead;
  const move = await createCashMoveEntry(-20_000, "Es batu");
  if (move) await sendCashMove(move);
  await waitUntilQuiet(backend);
  restoreNetwork();
  await pushAll();
  await pushAll();
  expect(listBackendDrawers()).toHaveLength(1);
});

test("cash that moves before the backend has answered the opening is booked in that drawer", async () => {
  const answer = backend.holdNext("POST api/merchant/workforce/shifts/clock-in");
  expect(await openShift({ pin, openingCash: 100_000, note: "" })).toEqual({ ok: true });
  await persistTopup({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  answer.send();
  await waitUntilQuiet(backend);
  await pushRepeatedly(2);
  expect(listOutbox().filter(isUnsent)).toEqual([]);
  const [drawer] = backend.merchant.cashRegister.sessions;
  expect(drawer && expectedCashInBackend(drawer, backend.merchant)).toBe(150_000);
});

test("the refund of a bill that was paid in parts is taken from the drawer of the shift that refunds it", async () => {
  const restoreNetwork = cutNetwork();
  await open(100_000);
  const items = [{ id: "custom-1", name: "Kopi", basePrice: 50_000, qty: 1 }];
  const { salesNum } = await saveAndQueueSale({
    method: "Tunai",
    grandTotal: 50_000,
    clientId: uuidv7(),
    items,
    payments: [{ method: "Tunai", amount: 20_000 }],
  });
  await appendGroupPayment(salesNum, {
    method: "Tunai",
    payments: [{ method: "Tunai", amount: 30_000 }],
  });
  await close(150_000);
  await open(100_000);
  await persistVoidDb(salesNum, "Komplain");
  restoreNetwork();
  await pushRepeatedly(4);
  await retryVoid(salesNum, async () => pin);
  await pushRepeatedly(2);
  const { sessions } = backend.merchant.cashRegister;
  expect(sessions.map((drawer) => expectedCashInBackend(drawer, backend.merchant))).toEqual([
    150_000, 50_000,
  ]);
});

test("closing a colleague's shift clocks nobody out; closing their own clocks the user out", async () => {
  const atWork = () =>
    backend.merchant.cashRegister.shifts.flatMap((each) => (each.clockOut ? [] : each.userId));
  const bima = signIn(backend).userId;
  await open(100_000);
  const sekar = signIn(backend, "sekar").userId;
  await clockInBe();
  await exec(`INSERT INTO tr_shiftlog (id, userId, status, clockIn)
    VALUES ('in', '${sekar}', 'absen', '${new Date().toISOString()}')`);
  await close(100_000);
  expect(atWork()).toEqual([bima, sekar]);
  expect(listBackendDrawers()).toMatchObject([{ actualCash: 100_000, status: "CLOSED" }]);
  await open(100_000);
  await close(100_000);
  expect(atWork()).toEqual([bima]);
});
