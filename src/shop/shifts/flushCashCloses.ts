import { isAnyUntried } from "../../backend/outbox/changedRows";
import { isUnsent, listOutbox } from "../../backend/outbox/outbox";
import type { OutboxItem } from "../../backend/outbox/outboxItem";
import { readText } from "../../base/reading";
import { inTurn } from "../../base/turns";
import { cashCloseBe } from "./cashRegister";
import { getPendingReviewSid, setPendingReviewSid } from "./cashSession";
import {
  dropPendingCashClose,
  loadPendingCashCloses,
  type PendingCashClose,
} from "./pendingCashCloses";
import { drawerOf } from "./shiftDrawer";
import { W1_OP_CASH_MOVE, W1_OP_CASH_OPEN } from "./workforceOperations";

export type CashCloseFlush = {
  attempted: number;
  /** Accepted by the backend. */
  flushed: number;
  /** Still waiting. */
  remaining: number;
};

/**
 * Sends the counts that the backend still lacks, oldest first, until one doesn't reach it. Two calls
 * at once take turns. The list itself stays free meanwhile, so that a drawer that is closed during a
 * slow answer is on it at once.
 */
export function flushPendingCashCloses(): Promise<CashCloseFlush> {
  return inTurn("flushPendingCashCloses", async () => {
    const closes = await loadPendingCashCloses();
    const sum = { attempted: 0, flushed: 0, remaining: closes.length };
    for (const close of closes) {
      const sessionId = await sessionOf(close);
      if (!sessionId) {
        if (isOpeningQueued(close)) continue;
      } else if (await isAheadOfCash(close, sessionId)) continue;
      sum.attempted += 1;
      const result = await cashCloseBe(sessionId, close.actualCash, close.note);
      if (result.ok) {
        sum.flushed += 1;
        if (result.data.pendingManagerReview) await offerReview(sessionId);
      }
      if (result.ok || result.reason === "blocked") {
        sum.remaining -= 1;
        await dropPendingCashClose(close);
      } else if (result.reason !== "rejected") {
        break;
      }
    }
    return sum;
  });
}

async function sessionOf({ sessionId, shiftId = "" }: PendingCashClose): Promise<string> {
  return sessionId || (await drawerOf(shiftId)).sessionId;
}

/** The backend will hear of the drawer, and say its id. */
function isOpeningQueued({ shiftId }: PendingCashClose): boolean {
  return listOutbox().some(
    (item) =>
      isUnsent(item) && item.payload.op === W1_OP_CASH_OPEN && item.payload.shiftId === shiftId,
  );
}

/**
 * A count that arrives before the cash that it counted looks wrong, and asks for a manager. What has
 * been tried and failed holds up nothing: it may wait for good.
 */
async function isAheadOfCash({ at }: PendingCashClose, sessionId: string): Promise<boolean> {
  const isAhead = listOutbox().some(
    (item) =>
      item.status === "antre" &&
      ((movesCash(item) && item.createdAt < at) ||
        readText(item.payload.cashSessionId) === sessionId),
  );
  return isAhead || isAnyUntried("tr_branchexpense", "insert", at);
}

/** There is one place for a review, and one that waits there keeps it. */
export async function offerReview(sessionId: string): Promise<void> {
  if (!(await getPendingReviewSid())) await setPendingReviewSid(sessionId);
}

const movesCash = ({ kind, payload }: OutboxItem) =>
  payload.op === W1_OP_CASH_MOVE ||
  payload.kind === "deposit-topup" ||
  (kind === "order" && !payload.op && !payload.action);
