/** Pays sales from members' deposits. No payment can be more than the member's balance. */

import {
  createTransactionOutbox,
  type TransactionOutbox,
} from "../../backend/outbox/transactionOutbox";
import { getDb, initDb, query, type Statements, type Transaction } from "../../base/db/database";
import { insertRecords } from "../../base/db/insertRecords";
import { readCount } from "../../base/reading";
import { localMemberKeyForCustomer, parseCustomerId } from "../members/memberIdentity";
import { newRowId } from "./ids";
import type { SalePaymentEntry } from "./saleInput";

export function isDeposit({ method }: Pick<SalePaymentEntry, "method">): boolean {
  return method.toLowerCase().includes("deposit");
}

/**
 * The id of the member whose balance is used. Usually it is made from `customerId`: "MC42" for
 * customer 42. `memberId` is used if there is no `customerId`, or if this device has a member only
 * under that id. Empty if neither is given.
 */
export async function findBalanceMember(
  memberId: string | null | undefined,
  customerId: unknown,
  on: Statements = getDb(),
): Promise<string> {
  const given = memberId?.trim() ?? "";
  const key = memberKeyOf(memberId, customerId);
  if (given === "" || given === key) return key;
  const found = await on.query<{ id: string }>("SELECT id FROM ms_member WHERE id IN (?, ?)", [
    key,
    given,
  ]);
  return found.length === 1 && found[0]?.id === given ? given : key;
}

/**
 * The id of the member to store with a sale. Like `findBalanceMember`, but without checking which
 * member this device has. Use it if no balance changes.
 */
export function memberKeyOf(memberId: string | null | undefined, customerId: unknown): string {
  const id = parseCustomerId(customerId);
  return (id && localMemberKeyForCustomer(id)) || (memberId?.trim() ?? "");
}

/** The sale that is paid from deposits. */
type SaleOfDeposits = {
  salesNum: string;
  clientId: string | null;
  branchId: string | null;
  userId: string | null;
  at: string;
  /** The member in the sale's header. */
  memberId: string | null;
};

type PaidByDeposits<Payment> = {
  /** All payments. Deposit payments are cut to the members' balances. */
  payments: Payment[];
  /** The payments to store. Deposit payments of 0 are left out. */
  recorded: Payment[];
};

/**
 * Subtracts deposit payments from the members' balances. `payer`: the id of the member who pays if
 * a payment doesn't name one. Rejects if a deposit payment has no member at all.
 */
export async function payFromDeposits<Payment extends SalePaymentEntry>(
  payments: readonly Payment[],
  payer: string,
  sale: SaleOfDeposits,
  tx: Transaction,
): Promise<PaidByDeposits<Payment>> {
  const balances = new Map<string, number>();
  const withdrawn = new Map<string, number>();
  const paid: Payment[] = [];
  for (const payment of payments) {
    const wanted = isDeposit(payment) ? readCount(payment.amount) : 0;
    if (wanted === 0) {
      paid.push(payment);
      continue;
    }
    const member = (await findBalanceMember(payment.memberId, payment.customerId, tx)) || payer;
    if (member === "") throw new Error("Deposit butuh member");
    const balance = balances.get(member) ?? (await readMemberBalance(member, tx));
    const amount = Math.min(wanted, balance);
    balances.set(member, balance - amount);
    withdrawn.set(member, (withdrawn.get(member) ?? 0) + amount);
    paid.push(amount === payment.amount ? payment : { ...payment, amount });
  }
  const outbox = createTransactionOutbox(tx);
  const { branchId, userId, at } = sale;
  for (const [memberId, amount] of withdrawn) {
    if (amount === 0) continue;
    const balanceAfter = balances.get(memberId) ?? 0;
    const withdrawal = { memberId, branchId, trxType: "withdraw", amount, balanceAfter } as const;
    await writeDepositChange({ ...withdrawal, userId, trxDate: at }, outbox, tx);
    // By default, a refund goes to the member in the sale's header. What other members have paid is
    // stored, so that they get it back.
    if (memberId !== sale.memberId) await storeDepositPaymentNote(memberId, amount, sale, tx);
  }
  const recorded = paid.filter((payment) => withdrawn.size === 0 || !isEmptyDeposit(payment));
  return { payments: paid, recorded };
}

/**
 * The deposit payments that this device has booked for a sale: each member's name, and their
 * balance after that payment. The name is empty if the device doesn't know it.
 */
export async function findDepositPayers(
  salesNum: string,
): Promise<{ name: string; balance: number }[]> {
  await initDb();
  // A deposit payment and the change of the balance have the same time.
  return query(
    `SELECT COALESCE(memberName, '') AS name, COALESCE(balanceAfter, 0) AS balance
     FROM tr_memberdeposit AS change LEFT JOIN ms_member AS member ON member.id = memberId
     WHERE trxType = 'withdraw'
       AND trxDate IN (SELECT createdAt FROM tr_salespayment WHERE salesNum = ?)
     ORDER BY change.rowid`,
    [salesNum],
  );
}

const isEmptyDeposit = (payment: SalePaymentEntry) =>
  isDeposit(payment) && readCount(payment.amount) === 0;

export async function readMemberBalance(memberId: string, tx: Statements): Promise<number> {
  const member = await tx.queryFirst<{ depositBalance: number | null }>(
    "SELECT depositBalance FROM ms_member WHERE id = ?",
    [memberId],
  );
  return readCount(member?.depositBalance);
}

/** A row of `tr_memberdeposit`. */
type BalanceChange = {
  memberId: string;
  branchId: string | null;
  trxType: "withdraw" | "refund";
  amount: number;
  balanceAfter: number;
  userId: string | null;
  trxDate: string;
};

export async function writeDepositChange(
  change: BalanceChange,
  outbox: TransactionOutbox,
  tx: Statements,
): Promise<void> {
  const { memberId, trxType, amount, balanceAfter } = change;
  await tx.run("UPDATE ms_member SET depositBalance = ?, syncDate = NULL WHERE id = ?", [
    balanceAfter,
    memberId,
  ]);
  await outbox.add("ms_member", memberId, "update");
  const id = newRowId();
  await insertRecords(tx, "tr_memberdeposit", [{ id, ...change }]);
  await outbox.add("tr_memberdeposit", id, "insert");
  await outbox.addEntry("other", { kind: `deposit-${trxType}`, memberId, nominal: amount });
}

async function storeDepositPaymentNote(
  memberId: string,
  amount: number,
  { salesNum, clientId }: SaleOfDeposits,
  tx: Statements,
): Promise<void> {
  const note = { infoKey: `deposit:${memberId}`, infoValue: String(amount) };
  await insertRecords(tx, "tr_salesinfo", [
    { id: newRowId(), salesNum, client_id: clientId, ...note },
  ]);
}
