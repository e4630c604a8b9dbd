import { hasUnsentCash } from "../../backend/outbox/cashSendOrder";
import { W1_OP_CASH_OPEN } from "../../backend/outbox/entries";
import { whenRestored } from "../../backend/outbox/outbox";
import { findUnsentItems } from "../../backend/outbox/unsentItems";
import { runInOrder } from "../../base/runInOrder";
import { clearCashSessionId, setPendingReviewSid } from "../drawer/cashSession";
import { type CashClose, cashCloseBe } from "./cashRegister";
import {
  dropPendingCashClose,
  loadPendingCashCloses,
  type PendingCashClose,
  recordPendingCashClose,
  setCountHasOpenOrders,
} from "./pendingCashCloses";
import { findDrawerOfShift, findShiftOfSession } from "./shiftDrawer";

type CashCloseFlush = {
  attempted: number;
  /** Counts that the backend has accepted. */
  flushed: number;
  /** Counts that are still queued. */
  remaining: number;
};

/**
 * Sends the queued counts to the backend, oldest first, until one gets no answer. Leaves out counts
 * if the opening or some cash of their drawer must be sent first. A second call begins when the
 * first one has ended. The list isn't locked meanwhile: a drawer that is closed during a slow
 * request is added immediately.
 */
export function flushPendingCashCloses(): Promise<CashCloseFlush> {
  return runInOrder("flushPendingCashCloses", async () => {
    await whenRestored();
    const closes = await loadPendingCashCloses();
    const sum = { attempted: 0, flushed: 0, remaining: closes.length };
    for (const close of closes) {
      const sessionId = await sessionOf(close);
      if (!sessionId) {
        // The opening of this drawer is still queued. It must be sent before the count.
        if (findUnsentItems(W1_OP_CASH_OPEN, { shiftId: close.shiftId }).length > 0) continue;
      } else if (await mustCountAwaitCash(sessionId, close.shiftId)) continue;
      sum.attempted += 1;
      const result = await cashCloseBe(sessionId, close.actualCash, close.note);
      if (result.ok) {
        sum.flushed += 1;
        await storeCountForApproval(sessionId, result.data);
      }
      // "blocked": the count can never be sent, because its drawer has no session in the backend
      // and no queued opening.
      if (result.ok || result.reason === "blocked") {
        sum.remaining -= 1;
        await dropPendingCashClose(close);
      } else if (result.reason === "offline") {
        break;
      } else if (result.reason === "rejected") {
        await setCountHasOpenOrders(close, result.code === "OPEN_POS_ORDERS");
      }
    }
    return sum;
  });
}

/**
 * Queues a drawer's count. `flushPendingCashCloses` sends it after the cash that it includes. New
 * payments are no longer booked in the drawer's session.
 */
export async function queueCashCount(close: PendingCashClose): Promise<void> {
  await recordPendingCashClose(close);
  if (close.sessionId) await clearCashSessionId(close.sessionId);
}

async function sessionOf({ sessionId, shiftId = "" }: PendingCashClose): Promise<string> {
  return sessionId || (await findDrawerOfShift(shiftId)).sessionId;
}

/**
 * Whether a count must wait, because some cash of that session must be sent first. If the count
 * arrived first, it would look wrong and need a manager's approval, and the missing cash could no
 * longer be booked. Cash that was refused or keeps failing doesn't hold up the count. `shiftId`:
 * missing in counts of earlier app versions.
 */
export async function mustCountAwaitCash(sessionId: string, shiftId = ""): Promise<boolean> {
  return hasUnsentCash(shiftId || (await findShiftOfSession(sessionId)), sessionId);
}

/**
 * Stores that a manager must approve the count of this session, if the backend asks for it, or may
 * have asked for it in an answer that was lost. `expectedCash`: the cash that the backend expected
 * in the drawer.
 */
export async function storeCountForApproval(
  sessionId: string,
  { pendingManagerReview, expectedCash, replayed }: Omit<CashClose, "sessionId">,
): Promise<void> {
  // `replayed`: the answer to an earlier request was lost, and it may have asked for an
  // approval. If none is needed, approving the count changes nothing.
  if (!pendingManagerReview && !replayed) return;
  await setPendingReviewSid(sessionId, expectedCash > 0 ? expectedCash : undefined);
}
