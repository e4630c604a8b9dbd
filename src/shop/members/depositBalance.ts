/**
 * Asks the backend for a member's deposit balance, and stores it on this device. Only the backend
 * has the current balance, since members can pay at any till.
 */

import { ApiPath } from "../../backend/api/apiPath";
import { requestWithShortTimeout } from "../../backend/api/requestResult";
import { type PullGuard, startPullGuard } from "../../backend/outbox/pullGuard";
import { withPullTransaction } from "../../base/db/database";
import { logAndReturn } from "../../base/failures";
import {
  firstNonNull,
  type JsonRecord,
  readCount,
  readOptionalNumber,
  readRecord,
  readText,
} from "../../base/reading";
import { getBranchId } from "../../session/binding";
import { cacheServerPoints } from "./points";

/**
 * Asks the backend for a member's balance and points. `points`: the points to return if the answer
 * has none. Returns null without a usable answer.
 */
export async function inquireMemberDeposit(
  memberId: string,
  points: number,
): Promise<{ saldo: number; poin: number } | null> {
  const answer = await askBalance(ApiPath.depositInquiry, { memberId });
  if (!answer) return null;
  const told = readOptionalNumber(firstNonNull(answer.data, "poin", "points"));
  if (told === null) return { saldo: answer.balance, poin: points };
  void cacheServerPoints(memberId, told);
  return { saldo: answer.balance, poin: readCount(told) };
}

/** Asks the backend for a member's balance. Returns null without a usable answer. */
export async function fetchErpDepositBalance(memberId: string): Promise<number | null> {
  const body = { memberId, branchId: getBranchId() };
  return (await askBalance(ApiPath.memberErpBalance, body))?.balance ?? null;
}

/**
 * Asks the backend for a member's balance. Stores it on this device, unless a top-up of this member
 * is still unsent. Returns null if the backend gives no balance for this member. Never rejects.
 */
async function askBalance(
  path: string,
  body: { memberId: string },
): Promise<{ balance: number; data: JsonRecord } | null> {
  const { memberId } = body;
  const question = await startPullGuard("ms_member").catch(() => null);
  const answer = await requestWithShortTimeout(path, { body });
  if (answer.is !== "taken") return null;
  const data = readRecord(answer.data);
  const isOther = readText(data.memberId || memberId) !== memberId;
  const told = readOptionalNumber(firstNonNull(data, "saldo", "balance", "depositBalance"));
  if (isOther || told === null) return null;
  const balance = readCount(told);
  if (question) {
    const kept = keepBalance(memberId, balance, question);
    await kept.catch(logAndReturn("store the balance of a member"));
  }
  return { balance, data };
}

async function keepBalance(memberId: string, balance: number, question: PullGuard): Promise<void> {
  await withPullTransaction(async (tx) => {
    const takesOver = await question.compare(tx);
    if (!takesOver(memberId)) return;
    const values = [balance, new Date().toISOString(), memberId];
    await tx.run("UPDATE ms_member SET depositBalance = ?, syncDate = ? WHERE id = ?", values);
  });
}
