import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { keepOnlyItems, listOutbox } from "../../backend/outbox/outbox";
import { initDb, query, run } from "../../base/db/database";
import { pushAll } from "../../sync/push/push";
import { inquireMemberDeposit } from "./depositBalance";
import { persistDeposit, persistTopup } from "./topUp";

const TOPUP = "POST member-deposit-withdrawal/topup";
const INQUIRY = "POST member-deposit-withdrawal/inquiry-deposit";
const deposit = { memberId: "MC101", amount: 50_000, method: "Tunai" };

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  keepOnlyItems([]);
  await initDb();
  for (const table of ["ms_member", "tr_memberdeposit", "tr_kvoprocessqueue"]) {
    await run(`DELETE FROM ${table}`);
  }
  await run(
    `INSERT INTO ms_member (id, memberName, depositBalance, syncDate)
     VALUES ('MC101', 'Dewi Anggraini', 150000, '2026-01-01')`,
  );
});
afterEach(() => backend.close());

const balances = async () => [
  (await query<{ depositBalance: number }>("SELECT depositBalance FROM ms_member"))[0]
    ?.depositBalance,
  backend.merchant.customers.find(({ id }) => id === 101)?.depositBalance,
];

test("a confirmed top-up is credited once, even if it is sent again", async () => {
  expect(await persistDeposit(deposit)).toEqual({ posted: true });
  expect(await balances()).toEqual([200_000, 200_000]);
  expect(await query("SELECT trxType, amount, balanceAfter FROM tr_memberdeposit")).toEqual([
    { trxType: "topup", amount: 50_000, balanceAfter: 200_000 },
  ]);
  await pushAll();
  expect(await balances()).toEqual([200_000, 200_000]);
});

test("a top-up whose answer is lost stays queued, and is credited once the backend confirms it", async () => {
  backend.answerNext(TOPUP, { drop: "after" });
  expect(await persistDeposit(deposit)).toEqual({ posted: false });
  expect(await balances()).toEqual([150_000, 200_000]);
  expect(listOutbox()).toMatchObject([{ payload: { kind: "deposit-topup", amount: 50_000 } }]);
  expect(await inquireMemberDeposit("MC101", 0)).toEqual({ saldo: 200_000, poin: 340 });
  expect(await balances()).toEqual([150_000, 200_000]);
  await pushAll();
  await waitForBalance(200_000);
});

async function waitForBalance(balance: number): Promise<void> {
  while ((await balances())[0] !== balance) await new Promise(setImmediate);
}

test.each([
  { status: 409, body: {} },
  { status: 200, body: { success: false, message: "Ditolak" } },
])("a top-up isn't confirmed after the refusal %j", async (answer) => {
  backend.answerNext(TOPUP, answer);
  expect(await persistDeposit(deposit)).toEqual({ posted: false });
});

test("a balance that already includes the top-up isn't increased again", async () => {
  const answer = backend.holdNext(TOPUP);
  const toppedUp = persistDeposit(deposit);
  await answer.arrived;
  expect(await inquireMemberDeposit("MC101", 0)).toMatchObject({ saldo: 200_000 });
  answer.send();
  await toppedUp;
  expect(await balances()).toEqual([200_000, 200_000]);
});

test("of two balance requests the later one's answer is kept, whichever arrives first", async () => {
  /** Sends a request. Returns a function that lets the backend answer it. */
  const inquire = async (saldo: number) => {
    const answer = backend.holdNext(INQUIRY, { body: { success: true, data: { saldo } } });
    const inquired = inquireMemberDeposit("MC101", 0);
    await answer.arrived;
    return () => {
      answer.send();
      return inquired;
    };
  };
  const [answerFirst, answerSecond] = [await inquire(1000), await inquire(2000)];
  await answerSecond();
  await answerFirst();
  expect((await balances())[0]).toBe(2000);
  const [answerThird, answerFourth] = [await inquire(3000), await inquire(4000)];
  await answerThird();
  await answerFourth();
  expect((await balances())[0]).toBe(4000);
});

test("the full form credits the member at once, and the backend gets the top-up later", async () => {
  const end = backend.answerAlways("*", { status: 503 });
  await persistTopup(deposit);
  backend.answerNext(INQUIRY, { body: { success: true, data: { saldo: 150_000 } } });
  expect(await inquireMemberDeposit("MC101", 0)).toMatchObject({ saldo: 150_000 });
  expect(await balances()).toEqual([200_000, 150_000]);
  end();
  const dewi = backend.merchant.customers.find(({ id }) => id === 101);
  if (dewi) dewi.depositBalance = 20_000;
  await pushAll();
  await waitForBalance(70_000);
});

test.each([
  ["the quick form", persistDeposit],
  ["the full form", persistTopup],
])("once a top-up by %s is booked, the backend's balance is taken over", async (_, topUp) => {
  await topUp(deposit);
  const dewi = backend.merchant.customers.find(({ id }) => id === 101);
  if (dewi) dewi.depositBalance = 20_000;
  await inquireMemberDeposit("MC101", 0);
  expect(await balances()).toEqual([20_000, 20_000]);
});

test("a push during a slow answer doesn't send the top-up as well", async () => {
  const answer = backend.holdNext(TOPUP);
  const toppedUp = persistDeposit(deposit);
  await answer.arrived;
  await pushAll();
  answer.send();
  await toppedUp;
  await pushAll();
  expect(await balances()).toEqual([200_000, 200_000]);
});
