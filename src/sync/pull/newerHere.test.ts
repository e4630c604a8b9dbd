import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnlyItems } from "../../backend/outbox/outbox";
import { initDb, query, run } from "../../base/db/database";
import { getTerminal, setTerminal } from "../../session/binding";
import { persistDeposit } from "../../shop/members/topUp";
import type { SaleInput } from "../../shop/sales/saleInput";
import { saveAndQueueSale } from "../../shop/sales/saleWriter";
import { pushAll } from "../push/push";
import { pullMaster } from "./pullMaster";

const MEMBERS = "GET main/get-member";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  keepOnlyItems([]);
  await initDb();
  for (const table of ["ms_member", "ms_voucher", "tr_memberdeposit", "tr_kvoprocessqueue"]) {
    await run(`DELETE FROM ${table}`);
  }
  for (const table of ["tr_saleshead", "tr_salespayment"]) await run(`DELETE FROM ${table}`);
  await pullMaster(["member", "voucher"]);
});
afterEach(() => backend.close());

function findDewiInBackend() {
  const dewi = backend.merchant.customers.find(({ id }) => id === 101);
  if (!dewi) throw new Error("The merchant doesn't know her.");
  return dewi;
}

async function readStoredBalance(): Promise<unknown> {
  const [row] = await query("SELECT depositBalance FROM ms_member WHERE id = 'MC101'");
  return row?.depositBalance;
}

const topUp = () => persistDeposit({ memberId: "MC101", amount: 50_000, method: "Tunai" });
const pullMembers = () => pullMaster(["member"]);

async function sell(sale: Partial<SaleInput>): Promise<void> {
  const items = [{ id: "custom-1", name: "Tumpeng", basePrice: 60_000, qty: 1 }];
  const input = { method: "cash", salesNum: "S1", clientId: "c1", grandTotal: 60_000, items };
  await saveAndQueueSale({ ...input, ...sale });
}

test("a top-up of another till is pulled although this till has made one since the last pull", async () => {
  findDewiInBackend().depositBalance += 100_000;
  await topUp();
  await pullMembers();
  expect(await readStoredBalance()).toBe(300_000);
  // What has changed within the last second may be pulled again.
  let { total } = await pullMembers();
  while (total > 0) ({ total } = await pullMembers());
});

test("a top-up that is in the pulled balance before its own answer arrives is only added once", async () => {
  const answer = backend.holdNext("POST member-deposit-withdrawal/topup");
  const toppedUp = topUp();
  await answer.arrived;
  await pullMembers();
  answer.send();
  await toppedUp;
  expect(await readStoredBalance()).toBe(200_000);
  await pushAll();
  await pullMembers();
  expect(await readStoredBalance()).toBe(200_000);
});

test("an old answer doesn't overwrite a balance that was spent and pushed while it was on its way", async () => {
  const body = [{ memberId: "MC101", name: "Dewi Anggraini", balance: 150_000 }];
  const oldAnswer = backend.holdNext(MEMBERS, { body });
  const pulled = pullMembers();
  await oldAnswer.arrived;
  await payWithDeposit();
  await pushAll();
  expect(findDewiInBackend().depositBalance).toBe(90_000);
  oldAnswer.send();
  await pulled;
  expect(await readStoredBalance()).toBe(90_000);

  findDewiInBackend().depositBalance += 5000;
  await pullMembers();
  expect(await readStoredBalance()).toBe(95_000);
});

test("a till that moves to a branch in another country takes no deposits or vouchers with it", async () => {
  await run("INSERT INTO ms_promotion (id, promoCode) VALUES ('1', 'NGOPI25')");
  setTerminal({ ...getTerminal(), branchId: "B004" });
  // During an outage, the deposit in rupiah must not pay in dollars either.
  const endOutage = backend.answerAlways("*", { status: 503 });
  await expect(pullMembers()).rejects.toThrow("503");
  expect(await readStoredBalance()).toBe(0);
  expect(await query("SELECT id FROM ms_promotion")).toEqual([]);
  endOutage();
  await pullMaster(["member", "voucher"]);
  expect(await readStoredBalance()).toBe(0);
  expect(await query("SELECT id FROM ms_voucher WHERE id IN ('LEMBAYUNG', 'GIFT25')")).toEqual([
    { id: "GIFT25" },
  ]);

  setTerminal({ ...getTerminal(), branchId: "B001" });
  await pullMembers();
  expect(await readStoredBalance()).toBe(150_000);
});

test.each([
  ["with the payment accepted", null, 19],
  ["with the payment refused", { status: 422 }, 20],
])(
  "a voucher that is reported only with its sale is updated by the next pull, %s",
  async (...row) => {
    const [, answer, quota] = row;
    if (answer) backend.answerAlways("POST api/merchant/orders/pos/payment", answer);
    // The device isn't bound to a terminal. So the use of the voucher isn't reported separately,
    // only with the sale.
    await sell({ voucherCode: "TEMAN15", voucherAmount: 15_000 });
    await pushAll();
    await pushAll();
    const readVoucher = () => query("SELECT quota, status FROM ms_voucher WHERE id = 'TEMAN15'");
    expect(await readVoucher()).toEqual([{ quota: 19, status: "available" }]);
    const voucher = backend.merchant.floor.vouchers.find(({ code }) => code === "TEMAN15");
    expect(voucher?.quota).toBe(quota);
    if (voucher) voucher.quota = 0;
    await pullMaster(["voucher"]);
    expect(await readVoucher()).toEqual([{ quota: 0, status: "used" }]);
  },
);

test.each([
  [
    "the tablet's clock was ahead",
    async () => {
      jest.useFakeTimers({
        doNotFake: ["setTimeout", "setImmediate", "nextTick", "queueMicrotask"],
      });
      jest.setSystemTime(Date.now() + 86_400_000);
      await payWithDeposit();
      await pushAll();
      jest.useRealTimers();
      findDewiInBackend().depositBalance = 0;
    },
  ],
  [
    "the backend has refused the withdrawal",
    async () => {
      backend.answerNext("POST member-deposit-withdrawal/topup", { status: 422 });
      await payWithDeposit();
      await pushAll();
    },
  ],
  [
    "the queue has lost the withdrawal",
    async () => {
      await payWithDeposit();
      await run("DELETE FROM tr_kvoprocessqueue");
      keepOnlyItems([]);
    },
  ],
])("a balance is updated by the next pull although %s", async (_, spendWithProblem) => {
  await spendWithProblem();
  await pullMembers();
  expect(await readStoredBalance()).toBe(findDewiInBackend().depositBalance);
});

const payWithDeposit = () =>
  sell({ method: "deposit", payments: [{ method: "deposit", amount: 60_000, memberId: "MC101" }] });

test("no deposit is spent if the withdrawal can't be queued for the backend", async () => {
  await run(`CREATE TRIGGER full BEFORE INSERT ON tr_kvoprocessqueue
    WHEN NEW.tableName = 'tr_memberdeposit' BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  await expect(payWithDeposit()).rejects.toThrow("disk full");
  await run("DROP TRIGGER full");
  expect(await readStoredBalance()).toBe(150_000);
  expect(await query("SELECT salesNum FROM tr_saleshead")).toEqual([]);
});
