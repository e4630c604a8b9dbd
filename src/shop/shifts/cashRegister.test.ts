import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { enqueueUntyped } from "../../../tests/unit/queue";
import { stopTime, waitUntil } from "../../../tests/unit/stoppedTime";
import { listOutbox, removeOutboxItem } from "../../backend/outbox/outbox";
import { exec, initDb } from "../../base/db/database";
import { removeItem, setJSON } from "../../base/store";
import {
  clearCashSessionId,
  clearPendingReviewSid,
  getCashSessionId,
  getPendingReviewSid,
  setCashSessionId,
  setPendingReviewSid,
} from "../drawer/cashSession";
import { settlePosPayment } from "../orders/merchantOrders";
import { cashApproveBe, cashCloseBe, cashMoveBe, cashOpenBe } from "./cashRegister";
import { approveCount, loadCountReview } from "./countReview";
import { flushPendingCashCloses, queueCashCount } from "./flushCashCloses";
import {
  dropPendingCashClose,
  loadPendingCashCloses,
  recordPendingCashClose,
} from "./pendingCashCloses";
import { findDrawerCount } from "./shiftDrawer";

const OPEN = "POST api/merchant/cash-registers/sessions";
const MOVE = "POST api/merchant/cash-registers/sessions/{sessionId}/movements";
const CLOSE = "POST api/merchant/cash-registers/sessions/{sessionId}/close";
const APPROVE = "POST api/merchant/cash-registers/sessions/{sessionId}/approve";
const PENDING = "tamboru.be.pendingCashCloses";

let backend: DemoBackend;

beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  await Promise.all([clearCashSessionId(), clearPendingReviewSid(), removeItem(PENDING)]);
});
afterEach(() => backend.close());

const sessions = () => backend.merchant.cashRegister.sessions;
const loseRequest = (route: typeof OPEN | typeof CLOSE) =>
  backend.answerNext(route, { drop: "before" });
const storeCount = (sessionId: string, actualCash = 0, store = recordPendingCashClose) =>
  store({ sessionId, actualCash, note: null, at: "2026-01-31T12:00:00.000Z" });
const pendingIds = async () => (await loadPendingCashCloses()).map(({ sessionId }) => sessionId);

/** Sends the count of the open session. If the backend doesn't accept the count, it is queued. */
async function endShift(actualCash: number): Promise<void> {
  const sessionId = await getCashSessionId();
  if (sessionId && !(await cashCloseBe(sessionId, actualCash)).ok) {
    await storeCount(sessionId, actualCash);
  }
}

test("a cash session is opened, closed and approved by a manager", async () => {
  expect(await cashOpenBe(200_000, " Pagi ")).toEqual({ ok: true, data: { sessionId: 501 } });
  expect(await getCashSessionId()).toBe("501");
  const payment = { serverId: 1201, method: "CASH_ON_COUNTER", amountPaid: 76_000 };
  await settlePosPayment({ ...payment, cashSessionId: 501 });
  await cashMoveBe("501", "PAID_OUT", 45_000, "Es batu");

  expect(await cashCloseBe("501", 180_999.5, "Kurang")).toEqual({
    ok: true,
    data: {
      sessionId: 501,
      status: "PENDING_REVIEW",
      pendingManagerReview: true,
      expectedCash: 231_000,
      actualCash: 181_000,
      variance: -50_000,
      replayed: false,
    },
  });
  expect(await getCashSessionId()).toBeNull();
  expect(await cashCloseBe("501", 7)).toMatchObject({ data: { actualCash: 7, replayed: true } });

  setPendingReviewSid(501);
  expect(await cashApproveBe("501", "Ya")).toMatchObject({ ok: false, code: "OWNER_ONLY" });
  expect(await getPendingReviewSid()).toBe("501");
  signIn(backend, "ratna");
  const approved = { sessionId: 501, status: "CLOSED", approvedBy: "Ratna Wijaya" };
  expect(await cashApproveBe("501", "Ya")).toEqual({
    ok: true,
    data: { ...approved, replayed: false },
  });
  expect(await getPendingReviewSid()).toBeNull();
  expect(await cashApproveBe("501", "Ya")).toMatchObject({ ok: true, data: { replayed: true } });
});

test("an approval of a count is queued only if the backend can't be reached", async () => {
  await cashOpenBe(100_000);
  await cashCloseBe("501", 10_000);
  await setPendingReviewSid("501");
  const queuedApprovals = () =>
    listOutbox().filter(({ payload }) => payload.op === "be-cash-approve");
  expect(await approveCount("501", " Ya ")).toMatchObject({ state: "refused" });
  expect(queuedApprovals()).toEqual([]);

  signIn(backend, "ratna");
  backend.answerNext(APPROVE, { drop: "before" });
  expect(await approveCount("501", " Ya ")).toEqual({ state: "queued" });
  expect(queuedApprovals()).toMatchObject([{ payload: { serverSessionId: "501", note: "Ya" } }]);
  expect(await loadCountReview()).toMatchObject({ sessionId: "501" });

  expect(await approveCount("501", "Ya")).toEqual({ state: "approved" });
  expect(await loadCountReview()).toBeNull();
  for (const { id } of queuedApprovals()) removeOutboxItem(id);
});

test("two shifts that close offline each send their own count", async () => {
  await cashOpenBe(100_000);
  loseRequest(CLOSE);
  await endShift(300_000);
  expect(await getCashSessionId()).toBe("501");

  loseRequest(OPEN);
  expect(await cashOpenBe(50_000, "", "open-2")).toMatchObject({ ok: false, reason: "offline" });
  expect(await getCashSessionId()).toBeNull();
  await cashOpenBe(50_000, "", "open-2");
  loseRequest(CLOSE);
  await endShift(70_000);

  expect(await flushPendingCashCloses()).toEqual({ attempted: 2, flushed: 2, remaining: 0 });
  expect(sessions()).toMatchObject([
    { id: 501, openingCash: 100_000, actualCash: 300_000 },
    { id: 502, openingCash: 50_000, actualCash: 70_000 },
  ]);
  expect(await pendingIds()).toEqual([]);
});

test("a new shift doesn't reuse a session that is being closed", async () => {
  await cashOpenBe(100_000);
  const lostAnswer = backend.holdNext(CLOSE, { drop: "before" });
  const closing = cashCloseBe("501", 300_000);
  loseRequest(OPEN);
  await cashOpenBe(50_000);
  expect(await getCashSessionId()).toBeNull();
  lostAnswer.send();
  await closing;
});

test("a new shift doesn't reuse a session whose count was queued before the app restarted", async () => {
  setCashSessionId(9);
  await storeCount("9");
  loseRequest(OPEN);
  await cashOpenBe(50_000);
  expect(await getCashSessionId()).toBeNull();
});

test("a late answer to an old close doesn't end the new session", async () => {
  await cashOpenBe(100_000);
  const lateAnswer = backend.holdNext(CLOSE);
  const closing = cashCloseBe("501", 100_000);
  await lateAnswer.arrived;
  await cashOpenBe(50_000);
  lateAnswer.send();
  expect(await closing).toMatchObject({ ok: true });
  expect(await getCashSessionId()).toBe("502");
});

test("sending a queued count doesn't end the new session", async () => {
  await cashOpenBe(100_000);
  await storeCount("501", 100_000);
  await cashOpenBe(50_000);
  expect(await flushPendingCashCloses()).toEqual({ attempted: 1, flushed: 1, remaining: 0 });
  expect(await getCashSessionId()).toBe("502");
});

test("a cash movement that times out is booked once when it is sent again with its key", async () => {
  await cashOpenBe(100_000);
  const move = () => cashMoveBe("501", "PAID_OUT", 45_000, "Es batu", "k9");
  stopTime();
  backend.answerNext(MOVE, { delayMs: 60_000 });
  const result = move();
  await waitUntil(() => sessions()[0]?.movements.length === 1);
  jest.advanceTimersByTime(8000);
  jest.useRealTimers();
  expect(await result).toMatchObject({ ok: false, reason: "offline" });
  expect(backend.requests.at(-1)).toMatchObject({
    path: "api/merchant/cash-registers/sessions/501/movements",
    headers: { "idempotency-key": "k9" },
  });
  expect(backend.requests).toHaveLength(2);
  expect(await move()).toEqual({ ok: true, data: { movementId: 701 } });
  expect(sessions()[0]?.movements).toHaveLength(1);
});

test("a count that was already booked is accepted when it is sent again without its note", async () => {
  await cashOpenBe(0);
  backend.answerNext(CLOSE, { drop: "after" });
  await cashCloseBe("501", 0, "Pas");
  expect(await cashCloseBe("501", 0)).toMatchObject({ ok: true, data: { replayed: true } });
});

test("an opened session without a valid id is an error, and the old session stays in use", async () => {
  setCashSessionId(5);
  backend.answerNext(OPEN, { body: { data: { id: 0 } } });
  expect(await cashOpenBe(0)).toEqual({
    ok: false,
    reason: "error",
    code: "BAD_RESPONSE",
    message: "Server tanpa id sesi",
    status: 200,
  });
  expect(await getCashSessionId()).toBe("5");
});

test.each([
  ["a movement with the invalid session id 012", () => cashMoveBe("012", "PAID_IN", 1, "x")],
  ["a movement of 0.4", () => cashMoveBe("5", "PAID_IN", 0.4, "x")],
  ["a movement without a reason", () => cashMoveBe("5", "PAID_IN", 1, " ")],
  ["a close without a session", () => cashCloseBe("", 1)],
  ["an approval without a note", () => cashApproveBe("5", " ")],
])("doesn't send %s", async (_what, send) => {
  expect(await send()).toEqual({
    ok: false,
    reason: "blocked",
    message: "No server session id — not sent (never send blind).",
  });
  expect(backend.requests).toEqual([]);
});

describe("queued counts", () => {
  test("are all kept when many are stored at once", async () => {
    const ids = Array.from({ length: 25 }, (_, index) => String(index + 1));
    await Promise.all(ids.map((id) => storeCount(id)));
    await storeCount("012");
    expect(await pendingIds()).toEqual(ids);
    await storeCount("1", 5000);
    await dropPendingCashClose({ sessionId: " 2 " });
    expect(await pendingIds()).toEqual([...ids.slice(2), "1"]);
    // The backend doesn't have these sessions, so it refuses the counts. Refused counts stay
    // queued.
    expect(await flushPendingCashCloses()).toEqual({ attempted: 24, flushed: 0, remaining: 24 });
    expect(await pendingIds()).toHaveLength(24);
  });

  test("are sent in order until one gets no answer", async () => {
    for (const id of ["501", "502", "503", "504"]) {
      await cashOpenBe(0);
      await storeCount(id);
    }
    const firstAnswer = backend.holdNext(CLOSE);
    backend.answerNext(CLOSE, { status: 409, body: { error: "OPEN_POS_ORDERS" } });
    loseRequest(CLOSE);
    const flush = flushPendingCashCloses();
    await storeCount("505", 5000);
    firstAnswer.send();
    expect(await flush).toEqual({ attempted: 3, flushed: 1, remaining: 3 });
    expect(await pendingIds()).toEqual(["502", "503", "504", "505"]);
  });

  test("are sent after members' top-ups, and their session takes no more payments", async () => {
    await cashOpenBe(0);
    const { id } = enqueueUntyped("other", { kind: "deposit-topup", amount: 50_000 });
    await initDb();
    await exec(`INSERT INTO tr_shiftlog (id, cashSessionId) VALUES ('s', '501');
      INSERT INTO tr_memberdeposit (id, shiftId) VALUES ('${id}', 's')`);
    await storeCount("501", 50_000, queueCashCount);
    expect(await getCashSessionId()).toBeNull();
    expect(await flushPendingCashCloses()).toMatchObject({ attempted: 0, remaining: 1 });
    removeOutboxItem(id);
    expect(await flushPendingCashCloses()).toMatchObject({ attempted: 1, remaining: 0 });
  });

  test("are offered for approval one by one, with the cash that the backend expected", async () => {
    await initDb();
    await exec(`INSERT INTO tr_shiftlog (id, cashSessionId, status, cashActual, cashDiff)
      VALUES ('reviewed', '501', 'closed', 30000, 0)`);
    await cashOpenBe(5_000);
    await storeCount("501", 30_000);
    await cashOpenBe(0);
    await storeCount("502", 40_000);
    await flushPendingCashCloses();
    const count = { expected: 5_000, counted: 30_000 };
    expect(await loadCountReview()).toEqual({ sessionId: "501", count });
    expect(sessions().map(({ status }) => status)).toEqual(["PENDING_REVIEW", "PENDING_REVIEW"]);
    // The cash that the till itself expected doesn't change.
    expect(await findDrawerCount("501")).toEqual({ expected: 30_000, counted: 30_000 });

    signIn(backend, "ratna");
    await approveCount("501", "Ya");
    expect(await loadCountReview()).toMatchObject({ sessionId: "502" });
    await approveCount("502", "Ya");
    expect(await loadCountReview()).toBeNull();
  });

  test.each<[string, ScriptedAnswer | null]>([
    ["the same answer", null],
    ["SESSION_CLOSED", { status: 409, body: { error: "SESSION_CLOSED" } }],
  ])(
    "are offered for approval even if the first answer is lost and the next one is %s",
    async (_, answer) => {
      await cashOpenBe(0);
      await storeCount("501", 40_000);
      backend.answerNext(CLOSE, { drop: "after" });
      if (answer) backend.answerNext(CLOSE, answer);
      expect(await flushPendingCashCloses()).toMatchObject({ remaining: 1 });
      expect(await flushPendingCashCloses()).toMatchObject({ flushed: 1, remaining: 0 });
      expect(await getPendingReviewSid()).toBe("501");
    },
  );

  test("are read without invalid entries, and with corrected fields", async () => {
    await setJSON(PENDING, [
      null,
      { sessionId: "012" },
      { sessionId: " 7 ", actualCash: "-5", note: " " },
      { sessionId: 8, actualCash: 2.5, note: " ok ", at: " t " },
    ]);
    expect(await loadPendingCashCloses()).toEqual([
      { sessionId: "7", actualCash: 0, note: null, at: "1970-01-01T00:00:00.000Z" },
      { sessionId: "8", actualCash: 3, note: "ok", at: "t" },
    ]);
  });
});
