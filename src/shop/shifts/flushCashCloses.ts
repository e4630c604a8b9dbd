import { isCashOwed } from "../../backend/outbox/drawerLine";
import { W1_OP_CASH_OPEN } from "../../backend/outbox/entries";
import { whenRestored } from "../../backend/outbox/outbox";
import { findWaiting } from "../../backend/outbox/waiting";
import { inTurn } from "../../base/turns";
import { clearCashSessionId, setPendingReviewSid } from "../drawer/cashSession";
import { type CashClose, cashCloseBe } from "./cashRegister";
import {
  dropPendingCashClose,
  loadPendingCashCloses,
  noteOpenOrders,
  type PendingCashClose,
  recordPendingCashClose,
} from "./pendingCashCloses";
import { drawerOf, findShiftOf } from "./shiftDrawer";

type CashCloseFlush = {
  attempted: number;
  /** Accepted by the backend. */
  flushed: number;
  /** Still waiting. */
  remaining: number;
};

/**
 * Sends the counts that the backend still lacks, oldest first, as long as it can be reached. Two calls
 * at once take turns. The list itself stays free meanwhile, so that a drawer that is closed during a
 * slow answer is on it at once.
 */
export function flushPendingCashCloses(): Promise<CashCloseFlush> {
  return inTurn("flushPendingCashCloses", async () => {
    await whenRestored();
    const closes = await loadPendingCashCloses();
    const sum = { attempted: 0, flushed: 0, remaining: closes.length };
    for (const close of closes) {
      const sessionId = await sessionOf(close);
      if (!sessionId) {
        // The backend will hear of the drawer, and say its id.
        if (findWaiting(W1_OP_CASH_OPEN, { shiftId: close.shiftId }).length > 0) continue;
      } else if (await isAheadOfCash(sessionId, close.shiftId)) continue;
      sum.attempted += 1;
      const result = await cashCloseBe(sessionId, close.actualCash, close.note);
      if (result.ok) {
        sum.flushed += 1;
        await offerReview(sessionId, result.data);
      }
      if (result.ok || result.reason === "blocked") {
        sum.remaining -= 1;
        await dropPendingCashClose(close);
      } else if (result.reason === "offline") {
        break;
      } else if (result.reason === "rejected") {
        await noteOpenOrders(close, result.code === "OPEN_POS_ORDERS");
      }
    }
    return sum;
  });
}

/** From here on it waits for its cash, and its drawer takes nothing more. */
export async function keepCount(close: PendingCashClose): Promise<void> {
  await recordPendingCashClose(close);
  if (close.sessionId) await clearCashSessionId(close.sessionId);
}

async function sessionOf({ sessionId, shiftId = "" }: PendingCashClose): Promise<string> {
  return sessionId || (await drawerOf(shiftId)).sessionId;
}

/**
 * A count that arrives before the cash that it counted looks wrong, and asks for a manager; and its drawer takes no
 * cash any more. What an earlier version has counted doesn't name its shift.
 */
export async function isAheadOfCash(sessionId: string, shiftId = ""): Promise<boolean> {
  return isCashOwed(shiftId || (await findShiftOf(sessionId)), sessionId);
}

/** Keeps it for a manager if the merchant asks for one, together with what he misses. */
export async function offerReview(
  sessionId: string,
  { pendingManagerReview, expectedCash, replayed }: Omit<CashClose, "sessionId">,
): Promise<void> {
  // An answer that got lost may have asked for one. Of a count that needs none, the approval changes nothing.
  if (!pendingManagerReview && !replayed) return;
  await setPendingReviewSid(sessionId, expectedCash > 0 ? expectedCash : undefined);
}
