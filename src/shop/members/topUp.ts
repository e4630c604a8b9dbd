import { keepFromPush } from "../../backend/outbox/askedLive";
import { enqueueOutboxPhysical, noteMoneyBooked } from "../../backend/outbox/changedRows";
import { isAheadOfDrawer } from "../../backend/outbox/drawerLine";
import { dropItem, enqueueSync } from "../../backend/outbox/outbox";
import { keepOwedItem } from "../../backend/outbox/owedItems";
import { findWaiting } from "../../backend/outbox/waiting";
import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { ignoreFailure, noteFailure } from "../../base/failures";
import { readCount } from "../../base/reading";
import { getBranchId } from "../../session/binding";
import { getSessionUser } from "../../session/session";
import { findShiftId } from "../drawer/shiftLog";
import { type DepositPost, depositNoteOf, newDepositKey, postDepositOnce } from "./depositPost";

/** Money that a member pays in. */
type TopUp = Omit<DepositPost, "key">;

/**
 * Credits a member once the backend has confirmed it. Until then the money waits in the outbox, under the
 * key that it keeps: neither a lost answer nor an app that ends can credit it twice. Never fails.
 */
export async function topUpWhenConfirmed(topUp: TopUp): Promise<{ posted: boolean }> {
  const deposit = { ...topUp, key: newDepositKey() };
  // Told by both at once, it would be credited here by the one and come with a pull after the other.
  const leaveToPush = keepFromPush(deposit.key);
  try {
    await initDb()
      .then(() => withTransaction((tx) => keepDeposit(deposit, tx)))
      .catch(noteFailure("keep a deposit"));
    queueDeposit(deposit);
    const { posted } = await post(deposit);
    // The backend has it: after a failure here, the push asks for the balance.
    if (posted) {
      await ignoreFailure("credit a deposit", async () => {
        await credit(deposit);
        await noteBooked(deposit);
      });
    }
    return { posted };
  } finally {
    leaveToPush();
  }
}

async function post(deposit: DepositPost): Promise<{ posted: boolean }> {
  const mustWait = await isAheadOfDrawer("tr_memberdeposit", deposit.key);
  return mustWait ? { posted: false } : postDepositOnce(deposit);
}

/** Credits a member at once, and tells the backend afterwards. Never fails. */
export async function topUpAtOnce(topUp: TopUp): Promise<void> {
  const deposit = { ...topUp, key: newDepositKey() };
  await credit(deposit).catch(noteFailure("credit a deposit"));
  queueDeposit(deposit);
  const { posted } = await post(deposit);
  if (posted) await noteBooked(deposit).catch(noteFailure("note that a deposit is booked"));
}

/** While anything of it waits, the merchant's word on the balance doesn't count. */
async function noteBooked({ key }: DepositPost): Promise<void> {
  dropItem(key);
  await noteMoneyBooked("tr_memberdeposit", key);
}

/** What a member has paid in on this device and the backend hasn't confirmed yet. */
export function waitingTopUp(memberId: string): number {
  const waiting = findWaiting("deposit-topup", { memberId });
  return waiting.reduce((sum, { payload }) => sum + readCount(payload.amount), 0);
}

/**
 * The money lies in the drawer from now on, whatever the backend says. Nothing waits for this row itself: what tells the
 * backend is written with it, so that neither books money of which the other never hears.
 */
async function keepDeposit(deposit: DepositPost, tx: Statements): Promise<void> {
  const { key, memberId, amount, method } = deposit;
  const at = new Date().toISOString();
  const row = {
    id: key,
    memberId,
    branchId: getBranchId() || null,
    trxType: "topup",
    amount,
    paymentMethod: method,
    shiftId: await findShiftId(tx),
    balanceAfter: null,
    userId: getSessionUser(),
    trxDate: at,
    syncDate: at,
  };
  await insertRecords(tx, "tr_memberdeposit", [row], { or: "IGNORE" });
  await keepOwedItem({ id: key, kind: "other", payload: depositNoteOf(deposit) }, tx);
}

/** Balance, deposit row and what the backend hears of them, in one transaction. */
async function credit(deposit: DepositPost): Promise<void> {
  const { key, memberId, amount } = deposit;
  await initDb();
  await withTransaction(async (tx) => {
    const { changes } = await tx.run(
      `UPDATE ms_member SET depositBalance = COALESCE(depositBalance, 0) + ?, syncDate = NULL
       WHERE id = ?`,
      [amount, memberId],
    );
    if (changes > 0) await enqueueOutboxPhysical("ms_member", memberId, "update", tx);
    const member = await tx.queryFirst<{ depositBalance: unknown }>(
      "SELECT depositBalance FROM ms_member WHERE id = ?",
      [memberId],
    );
    await keepDeposit(deposit, tx);
    await tx.run("UPDATE tr_memberdeposit SET balanceAfter = ? WHERE id = ?", [
      member && readCount(member.depositBalance),
      key,
    ]);
    const notes = { _told: depositNoteOf(deposit) };
    await enqueueOutboxPhysical("tr_memberdeposit", key, "insert", tx, notes);
  });
}

function queueDeposit(deposit: DepositPost): void {
  enqueueSync("other", depositNoteOf(deposit), deposit.key);
}
