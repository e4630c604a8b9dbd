import { mustCashAwaitDrawer } from "../../backend/outbox/cashSendOrder";
import { enqueueOutboxPhysical, markMoneyRowBooked } from "../../backend/outbox/changedRows";
import { lockForDirectSend } from "../../backend/outbox/directSends";
import { enqueueSync, removeOutboxItem } from "../../backend/outbox/outbox";
import { storeEntry } from "../../backend/outbox/storedEntries";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { initDb, type Statements, withTransaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { logAndReturn, logIfItFails } from "../../base/failures";
import { readCount } from "../../base/reading";
import { getBranchId } from "../../session/binding";
import { getSessionUserId } from "../../session/session";
import { findOpenShiftId } from "../drawer/shiftLog";
import { createTopUpEntry, newDepositKey, postDepositOnce, type TopUpRequest } from "./depositPost";

/** A member's payment into their deposit. */
type TopUp = Omit<TopUpRequest, "key">;

/**
 * Tops up a member's deposit, and increases the balance once the backend has confirmed it. Until
 * then the top-up is queued under its idempotency key. So it is booked once, even if an answer is
 * lost or the app ends. `posted`: the backend has confirmed it already. Never rejects.
 */
export async function persistDeposit(topUp: TopUp): Promise<{ posted: boolean }> {
  const deposit = { ...topUp, key: newDepositKey() };
  // Locks the top-up against the push. If both sent it, the balance could be increased here and
  // again by the push.
  const unlockEntry = lockForDirectSend(deposit.key);
  try {
    await initDb()
      .then(() => withTransaction((tx) => storeTopUp(deposit, tx)))
      .catch(logAndReturn("store a deposit"));
    queueTopUp(deposit);
    const { posted } = await postTopUp(deposit);
    // The backend has booked the top-up. If the balance can't be changed here, the push fetches it.
    if (posted) {
      await logIfItFails("credit a deposit", async () => {
        await increaseBalance(deposit);
        await removeFromQueues(deposit);
      });
    }
    return { posted };
  } finally {
    unlockEntry();
  }
}

async function postTopUp(deposit: TopUpRequest): Promise<{ posted: boolean }> {
  const mustWait = await mustCashAwaitDrawer("tr_memberdeposit", deposit.key);
  return mustWait ? { posted: false } : postDepositOnce(deposit);
}

/**
 * Tops up a member's deposit, and increases the balance on this device without waiting for the
 * backend, which gets the top-up afterwards. Never rejects.
 */
export async function persistTopup(topUp: TopUp): Promise<void> {
  const deposit = { ...topUp, key: newDepositKey() };
  await increaseBalance(deposit).catch(logAndReturn("credit a deposit"));
  queueTopUp(deposit);
  const { posted } = await postTopUp(deposit);
  if (posted) await removeFromQueues(deposit).catch(logAndReturn("store that a deposit is booked"));
}

/**
 * Removes the booked top-up from the queues. As long as it is in one of them, the backend's balance
 * isn't taken over.
 */
async function removeFromQueues({ key }: TopUpRequest): Promise<void> {
  removeOutboxItem(key);
  await markMoneyRowBooked("tr_memberdeposit", key);
}

/** The sum of a member's top-ups on this device that the backend hasn't confirmed yet. */
export function sumOfUnconfirmedTopUps(memberId: string): number {
  const unconfirmed = findUnsentItems("deposit-topup", { memberId });
  return unconfirmed.reduce((sum, { payload }) => sum + readCount(payload.amount), 0);
}

/**
 * Stores the top-up, since the member has paid it even if the backend doesn't answer. The queue
 * entry is stored in the same transaction, so that the backend always gets it.
 */
async function storeTopUp(deposit: TopUpRequest, tx: Statements): Promise<void> {
  const { key, memberId, amount, method } = deposit;
  const at = new Date().toISOString();
  const row = {
    id: key,
    memberId,
    branchId: getBranchId() || null,
    trxType: "topup",
    amount,
    paymentMethod: method,
    shiftId: await findOpenShiftId(tx),
    balanceAfter: null,
    userId: getSessionUserId(),
    trxDate: at,
    syncDate: at,
  };
  await insertRecords(tx, "tr_memberdeposit", [row], { or: "IGNORE" });
  await storeEntry({ id: key, kind: "other", payload: createTopUpEntry(deposit) }, tx);
}

/**
 * Increases the member's balance. Stores the top-up and its queue entries in the same transaction.
 */
async function increaseBalance(deposit: TopUpRequest): Promise<void> {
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
    await storeTopUp(deposit, tx);
    await tx.run("UPDATE tr_memberdeposit SET balanceAfter = ? WHERE id = ?", [
      member && readCount(member.depositBalance),
      key,
    ]);
    const notes = { _told: createTopUpEntry(deposit) };
    await enqueueOutboxPhysical("tr_memberdeposit", key, "insert", tx, notes);
  });
}

function queueTopUp(deposit: TopUpRequest): void {
  enqueueSync("other", createTopUpEntry(deposit), deposit.key);
}
