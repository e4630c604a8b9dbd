/**
 * Fetches a member's deposit balance from the backend, and stores it on this device. Members can
 * pay at any till, so the balance that is stored here may be old.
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
 * Fetches a member's balance and points from the backend, and stores the points on this device.
 * Also stores the balance, unless the device still has unsent top-ups or payments of this member.
 * Returns null if the backend gives no balance. `points`: returned if the answer has no points.
 */
export async function inquireMemberDeposit(
  memberId: string,
  points: number,
): Promise<{ saldo: number; poin: number } | null> {
  const answer = await fetchBalance(ApiPath.depositInquiry, { memberId });
  if (!answer) return null;
  const received = readOptionalNumber(firstNonNull(answer.data, "poin", "points"));
  if (received === null) return { saldo: answer.balance, poin: points };
  void cacheServerPoints(memberId, received);
  return { saldo: answer.balance, poin: readCount(received) };
}

/**
 * Fetches a member's balance from the backend. Stores it on this device, unless the device still
 * has unsent top-ups or payments of this member. Returns null if the backend gives no balance.
 */
export async function fetchErpDepositBalance(memberId: string): Promise<number | null> {
  const body = { memberId, branchId: getBranchId() };
  return (await fetchBalance(ApiPath.memberErpBalance, body))?.balance ?? null;
}

/**
 * Sends one of the requests for a member's balance, and stores the balance if `pullGuard` allows
 * it. Returns null if the answer has no balance for this member, or if there is no answer. `data`:
 * the whole answer, which may also have the points. Never rejects.
 */
async function fetchBalance(
  path: string,
  body: { memberId: string },
): Promise<{ balance: number; data: JsonRecord } | null> {
  const { memberId } = body;
  const pullGuard = await startPullGuard("ms_member").catch(() => null);
  const answer = await requestWithShortTimeout(path, { body });
  if (answer.is !== "taken") return null;
  const data = readRecord(answer.data);
  const isOtherMember = readText(data.memberId || memberId) !== memberId;
  const received = readOptionalNumber(firstNonNull(data, "saldo", "balance", "depositBalance"));
  if (isOtherMember || received === null) return null;
  const balance = readCount(received);
  if (pullGuard) {
    const storing = storeBalance(memberId, balance, pullGuard);
    await storing.catch(logAndReturn("store the balance of a member"));
  }
  return { balance, data };
}

async function storeBalance(
  memberId: string,
  balance: number,
  pullGuard: PullGuard,
): Promise<void> {
  await withPullTransaction(async (tx) => {
    const canOverwrite = await pullGuard.compare(tx);
    if (!canOverwrite(memberId)) return;
    const values = [balance, new Date().toISOString(), memberId];
    await tx.run("UPDATE ms_member SET depositBalance = ?, syncDate = ? WHERE id = ?", values);
  });
}
