/** Refunds the deposits that have paid for a sale. The counterpart is `payFromDeposits`. */

import type { TransactionOutbox } from "../../backend/outbox/transactionOutbox";
import type { Statements } from "../../base/db/database";
import { readCount, readWhole } from "../../base/reading";
import { findMemberNames } from "../members/memberNames";
import { isDeposit, readMemberBalance, writeDepositChange } from "./deposits";

export type DepositPayment = {
  /** Empty if the sale names no member. */
  memberId: string;
  amount: number;
  /** The member's name; missing if this device doesn't know the member. */
  name?: string;
};

type Tender = { method: string; amount: number };

/**
 * Lists what each member has paid for a sale from their deposit. Refunds aren't subtracted.
 * `tenders`: all payments of the sale. `headMember`: the member in the sale's header, who comes
 * first if they have paid. Only the amounts of other members are stored, so `headMember` gets the
 * rest of the deposit payments.
 */
export async function listDepositPayments(
  salesNum: string,
  headMember: string,
  tenders: readonly Tender[],
  on: Statements,
): Promise<DepositPayment[]> {
  const notes = await on.query<{ memberId: string; amount: number }>(
    `SELECT SUBSTR(infoKey, ${DEPOSIT_KEY_PREFIX.length + 1}) AS memberId, SUM(infoValue) AS amount
     FROM tr_salesinfo WHERE salesNum = ? AND infoKey LIKE '${DEPOSIT_KEY_PREFIX}%'
     GROUP BY infoKey ORDER BY MIN(rowid)`,
    [salesNum],
  );
  const otherShares = notes.map(({ memberId, amount }) => ({
    memberId,
    amount: readCount(amount),
  }));
  const sum = (shares: readonly { amount: number }[]) =>
    shares.reduce((total, { amount }) => total + readCount(amount), 0);
  const own = Math.max(0, sum(tenders.filter(isDeposit)) - sum(otherShares));
  const shares = [{ memberId: headMember, amount: own }, ...otherShares];
  return addMemberNames(
    shares.filter(({ amount }) => amount > 0),
    on,
  );
}

async function addMemberNames(shares: DepositPayment[], on: Statements): Promise<DepositPayment[]> {
  const names = await findMemberNames(
    shares.map(({ memberId }) => memberId),
    on,
  );
  return shares.map((share) => {
    const name = names.get(share.memberId);
    return name ? { ...share, name } : share;
  });
}

const DEPOSIT_KEY_PREFIX = "deposit:";

/**
 * Deletes the notes of how much members have paid for a sale from their deposits. The members'
 * balances don't change. Call it when the sale is no longer paid by deposits.
 */
export async function deleteDepositPaymentNotes(salesNum: string, tx: Statements): Promise<void> {
  const sql = `DELETE FROM tr_salesinfo WHERE salesNum = ? AND infoKey LIKE '${DEPOSIT_KEY_PREFIX}%'`;
  await tx.run(sql, [salesNum]);
}

type RefundOrigin = { branchId: string; userId: string | null; at: string };

/** Adds refunded deposits to the members' balances. */
export async function creditDeposits(
  shares: readonly DepositPayment[],
  { branchId, userId, at }: RefundOrigin,
  outbox: TransactionOutbox,
  tx: Statements,
): Promise<void> {
  for (const { memberId, amount } of shares) {
    // The member is unknown, so there is no balance to refund to.
    if (memberId === "") continue;
    const balanceAfter = (await readMemberBalance(memberId, tx)) + readWhole(amount);
    const refund = { memberId, branchId: branchId || null, trxType: "refund", amount } as const;
    await writeDepositChange({ ...refund, balanceAfter, userId, trxDate: at }, outbox, tx);
  }
}
