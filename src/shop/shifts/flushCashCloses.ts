import { inTurn } from "../../base/turns";
import { cashCloseBe } from "./cashRegister";
import { getPendingReviewSid, setPendingReviewSid } from "./cashSession";
import { dropPendingCashClose, loadPendingCashCloses } from "./pendingCashCloses";

export type CashCloseFlush = { attempted: number; flushed: number; remaining: number };

/**
 * Sends the counts that the backend still lacks, oldest first, until one doesn't reach it. Two calls
 * at once take turns. The list itself stays free meanwhile, so that a drawer that is closed during a
 * slow answer is on it at once.
 */
export function flushPendingCashCloses(): Promise<CashCloseFlush> {
  return inTurn("flushPendingCashCloses", async () => {
    const closes = await loadPendingCashCloses();
    const sum = { attempted: 0, flushed: 0, remaining: closes.length };
    for (const { sessionId, actualCash, note } of closes) {
      sum.attempted += 1;
      const result = await cashCloseBe(sessionId, actualCash, note);
      if (result.ok) {
        sum.flushed += 1;
        if (result.data.pendingManagerReview) await offerReview(sessionId);
      }
      if (result.ok || result.reason === "blocked") {
        sum.remaining -= 1;
        await dropPendingCashClose(sessionId);
      } else if (result.reason !== "rejected") {
        break;
      }
    }
    return sum;
  });
}

/** There is one place for a review, and one that waits there keeps it. */
async function offerReview(sessionId: string): Promise<void> {
  if (!(await getPendingReviewSid())) setPendingReviewSid(sessionId);
}
