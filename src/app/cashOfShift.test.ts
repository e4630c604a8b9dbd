import type { DemoBackend } from "../../demo/backend";
import { expectedCash as expectedCashInBackend } from "../../demo/cashRegister";
import { connectDevice, signIn } from "../../tests/unit/device";
import { waitUntilQuiet } from "../../tests/unit/waitUntilQuiet";
import { keepOnlyItems } from "../backend/outbox/outbox";
import { exec, initDb } from "../base/db/database";
import { uuidv7 } from "../base/ids";
import { saveExpenseEntry } from "../shop/expenses/saveExpenseEntry";
import { persistDeposit, persistTopup } from "../shop/members/topUp";
import { saveAndQueueSale } from "../shop/sales/saleWriter";
import { clockWithPin } from "../shop/shifts/attendance";
import { closeShift } from "../shop/shifts/closeShift";
import { flushPendingCashCloses } from "../shop/shifts/flushCashCloses";
import { openShift } from "../shop/shifts/openShift";
import { calculateExpectedCash, loadShiftCash } from "../shop/shifts/shiftCash";
import { persistPayChangeDb } from "../shop/voids/changePayment";
import { savePinHash } from "../staff/pins/pinRecords";
import { pushTiming } from "../sync/push/pushTiming";
import { pushUntilEmpty } from "../sync/push/pushUntilEmpty";

const OPENING = "POST api/merchant/cash-registers/sessions";

let backend: DemoBackend;
let pin = "222333";
beforeAll(async () => {
  await initDb();
  await exec("INSERT INTO ms_posuser (id, username) VALUES ('2', 'bima')");
  await savePinHash("2", "222333");
  pushTiming.betweenItemsMs = 0;
});
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  await exec("DELETE FROM tr_shiftlog; DELETE FROM tr_branchexpense; DELETE FROM tr_memberdeposit");
  keepOnlyItems([]);
  await clockWithPin("222333", "in");
  keepOnlyItems([]);
});
afterEach(() => backend.close());

async function open(): Promise<void> {
  expect(await openShift({ pin, openingCash: 100_000, note: "" })).toEqual({ ok: true });
  await waitUntilQuiet(backend);
}

async function close(): Promise<number> {
  const cash = await loadShiftCash();
  const countedCash = calculateExpectedCash(cash);
  expect(await closeShift({ pin, cash, countedCash, note: "" })).toEqual({ ok: true });
  await waitUntilQuiet(backend);
  return countedCash;
}

test.each([
  ["the quick form", persistDeposit],
  ["the full form", persistTopup],
])(
  "a member's cash top-up during an outage is counted in the drawer of its shift: %s",
  async (_, topUp) => {
    pin = "111222";
    await open();
    await saveExpenseEntry({
      account: "Bahan",
      note: "Es",
      photo: "",
      amount: -3000,
      kind: "EXPENSE",
    });
    await waitUntilQuiet(backend);
    const endFailure = backend.answerAlways("*", { drop: "before" });
    pin = "222333";
    const counts = [await close()];
    await open();
    await topUp({ memberId: "MC101", amount: 7000, method: "Tunai" });
    endFailure();
    pin = "111222";
    backend.answerNext(OPENING, { status: 503 });
    for (let run = 0; run < 4; run += 1) {
      await pushUntilEmpty();
      await waitUntilQuiet(backend);
    }
    counts.push(await close());
    expect(counts).toEqual([97_000, 107_000]);
    const { sessions } = backend.merchant.cashRegister;
    expect(sessions.map((drawer) => expectedCashInBackend(drawer, backend.merchant))).toEqual(
      counts,
    );
  },
);

/**
 * Sells a coffee by QRIS, and corrects the payment to card, which moves no cash. The backend
 * doesn't accept the correction until the returned function is called.
 */
async function sellWithUnsentCorrection(): Promise<() => void> {
  const items = [{ id: "custom-1", name: "Kopi", basePrice: 20_000, qty: 1 }];
  const sale = { method: "QRIS", grandTotal: 20_000, clientId: uuidv7(), items };
  const { salesNum } = await saveAndQueueSale(sale);
  await pushUntilEmpty();
  await waitUntilQuiet(backend);
  const endFailure = backend.answerAlways("POST order/finish", { status: 503 });
  await persistPayChangeDb(salesNum, "Debit BCA");
  await waitUntilQuiet(backend);
  return endFailure;
}

test.each([
  [
    "a deposit",
    107_000,
    () => persistDeposit({ memberId: "MC101", amount: 7000, method: "Tunai" }),
  ],
  [
    "an expense",
    97_000,
    () =>
      saveExpenseEntry({ account: "Bahan", note: "Es", photo: "", amount: -3000, kind: "EXPENSE" }),
  ],
])(
  "an unsent payment correction of the last shift doesn't move the next shift's cash to another drawer: %s",
  async (_, expectedCash, moveCash) => {
    pin = "111222";
    await open();
    const endFailure = await sellWithUnsentCorrection();
    const counts = [await close()];
    await open();
    await moveCash();
    await pushUntilEmpty();
    await waitUntilQuiet(backend);
    endFailure();
    for (let run = 0; run < 4; run += 1) {
      await pushUntilEmpty();
      await waitUntilQuiet(backend);
    }
    counts.push(await close());
    expect(counts).toEqual([100_000, expectedCash]);
    const { sessions } = backend.merchant.cashRegister;
    expect(sessions.map((drawer) => expectedCashInBackend(drawer, backend.merchant))).toEqual(
      counts,
    );
  },
);

test("the count is sent although a payment correction of its shift always fails", async () => {
  pin = "111222";
  await open();
  await sellWithUnsentCorrection();
  await close();
  for (let run = 0; run < 15; run += 1) {
    await pushUntilEmpty();
    await flushPendingCashCloses();
  }
  expect(backend.merchant.cashRegister.sessions).toMatchObject([{ status: "CLOSED" }]);
});
