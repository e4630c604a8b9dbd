/**
 * Simulates a day on which many of the backend's answers are damaged or lost. The random numbers
 * are the same in each run.
 */

import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { LOGIN_PAGE } from "../../../demo/faults";
import { bindDevice, connectDevice, signIn } from "../../../tests/unit/device";
import { enqueueUntyped } from "../../../tests/unit/queue";
import { countPhysicalQueue } from "../../backend/outbox/changedRows";
import { listOutbox, pendingCount } from "../../backend/outbox/outbox";
import { exec, initDb, run } from "../../base/db/database";
import { saveExpenseEntry } from "../../shop/expenses/saveExpenseEntry";
import { persistDeposit } from "../../shop/members/topUp";
import {
  createClosingEntries,
  createOpeningEntries,
  sendShiftClosing,
  sendShiftOpening,
  setPushForShifts,
} from "../../shop/shifts/sendShiftChanges";
import { pushTiming } from "./pushTiming";
import { pushUntilEmpty } from "./pushUntilEmpty";

const SEED = 20261224;
const EVENTS = 120;

let randomState = SEED;
function randomUpTo(maximum: number): number {
  randomState = Math.imul(randomState ^ (randomState >>> 15), 0x2c1b3c6d) + 0x6d2b79f5;
  return 1 + (((randomState ^ (randomState >>> 13)) >>> 0) % maximum);
}
const pickRandom = <T>(things: readonly T[]) => things[randomUpTo(things.length) - 1] as T;

const BODIES = ["", "OK", null, [], '{"success":true,"data":{"id"', LOGIN_PAGE.body];
const SPOILED: ScriptedAnswer[] = [
  ...BODIES.flatMap((body) => [{ body }, { body, isBooked: true }]),
  { body: { success: true, data: null }, isBooked: true },
  { body: { success: false, error: "BUSY", data: null } },
  { status: 503 },
  { status: 502, body: "<h1>Bad gateway</h1>", isBooked: true },
  { drop: "before" },
  { drop: "after" },
];

let backend: DemoBackend;
afterEach(async () => {
  await backend.close();
});

/** What the till has sold, spent and counted. */
const sales = new Map<string, number>();
const expenses: string[] = [];
const counts: number[] = [];
let paidIn = 0;

const TASKS = {
  async sell() {
    const id = `c${sales.size}`;
    const salesNum = `S-${id}`;
    const grandTotal = 1000 * randomUpTo(90);
    sales.set(id, grandTotal);
    await run(
      "INSERT INTO tr_saleshead (salesNum, client_id, status, grandTotal) VALUES (?, ?, 'paid', ?)",
      [salesNum, id, grandTotal],
    );
    const items = [{ menuId: "custom-1", name: "Jus", qty: 1, price: grandTotal }];
    const sale = { salesNum, client_id: id, method: "Tunai", grandTotal, items };
    enqueueUntyped("order", sale, `order-${id}`);
  },
  async topUp() {
    const amount = 1000 * randomUpTo(50);
    paidIn += amount;
    await persistDeposit({ memberId: "M700001", amount, method: "QRIS" });
  },
  async spend() {
    const amount = -1000 * randomUpTo(9);
    const entry = {
      kind: "EXPENSE",
      amount,
      account: "Operasional",
      note: "Es",
      photo: "",
    } as const;
    const { id, told } = await saveExpenseEntry(entry);
    expenses.push(id.slice(3));
    await told;
  },
  async changeShift() {
    await closeShift();
    await openShift();
  },
};

const shiftId = () => `shift-${counts.length}`;

async function openShift(): Promise<void> {
  await run(
    `INSERT INTO tr_shiftlog (id, branchId, terminalId, clockIn, status)
     VALUES (?, 'B001', 'KMGKSR1', ?, 'open')`,
    [shiftId(), new Date().toISOString()],
  );
  await sendShiftOpening(createOpeningEntries({ shiftId: shiftId(), cash: 0, note: "" }));
}

async function closeShift(): Promise<void> {
  const cash = 1000 * randomUpTo(500);
  await run("UPDATE tr_shiftlog SET status = 'closed' WHERE id = ?", [shiftId()]);
  const closing = createClosingEntries({ shiftId: shiftId(), cash, note: "" });
  counts.push(cash);
  await sendShiftClosing(closing);
}

const TASKS_OF_DAY = ["sell", "sell", "sell", "sell", "topUp", "spend", "changeShift"] as const;

test("the backend has everything that the till has marked as sent", async () => {
  backend = await connectDevice();
  const { merchant } = backend;
  bindDevice(backend);
  signIn(backend);
  await initDb();
  await exec(`DELETE FROM tr_saleshead; DELETE FROM tr_shiftlog; DELETE FROM tr_kvoprocessqueue;
    INSERT OR REPLACE INTO ms_member (id, memberName) VALUES ('M700001', 'Ani')`);
  pushTiming.betweenItemsMs = 0;
  setPushForShifts(pushUntilEmpty);

  await openShift();
  for (let event = 0; event < EVENTS; event += 1) {
    for (let spoiled = randomUpTo(4); spoiled > 1; spoiled -= 1)
      backend.answerNext("*", pickRandom(SPOILED));
    await TASKS[pickRandom(TASKS_OF_DAY)]();
    await pushUntilEmpty();
    const sent = listOutbox().filter(
      ({ id, status }) => /^order-/.test(id) && status === "terkirim",
    );
    const bookedIds = new Set(merchant.orders.map(({ clientId }) => `order-${clientId}`));
    expect(sent.filter(({ id }) => !bookedIds.has(id))).toEqual([]);
  }
  await closeShift();
  const countWaiting = async () => pendingCount() + (await countPhysicalQueue());
  for (let runs = 0; runs < 30 && (await countWaiting()) > 0; runs += 1) await pushUntilEmpty();
  expect(await countWaiting()).toBe(0);

  const sold = merchant.orders.filter(({ source }) => source === "POS");
  const paid = sold.map(({ clientId, payments }) => [clientId, ...payments.map((p) => p.amount)]);
  expect(paid.sort()).toEqual([...sales].sort());
  const member = merchant.customers.find(({ tillKey }) => tillKey === "M700001");
  expect(member?.depositBalance).toBe(paidIn);
  const spent = merchant.floor.expenses.map(({ clientExpenseId }) => clientExpenseId);
  expect(spent.sort()).toEqual(expenses.sort());
  expect(merchant.cashRegister.sessions.map(({ actualCash }) => actualCash)).toEqual(counts);
}, 120_000);
