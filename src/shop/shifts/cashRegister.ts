/** The cash drawer as the backend keeps it: a session from one count to the next. */

import type { WireResult } from "../../backend/api/wire";
import type { CashMoveType } from "../../backend/outbox/entries";
import {
  firstNonNull,
  type JsonRecord,
  readCount,
  readOptionalNumber,
  readText,
  readWhole,
} from "../../base/reading";
import {
  clearCashSessionId,
  clearPendingReviewSid,
  getCashSessionId,
  setCashSessionId,
} from "../drawer/cashSession";
import { loadPendingCashCloses } from "./pendingCashCloses";
import {
  cashApproveCall,
  cashCloseCall,
  cashMoveCall,
  cashOpenCall,
  type WorkforceCall,
} from "./workforceCalls";
import { askWorkforce, blocked, changeAtTerminal, isConflict, wfTr } from "./workforceRequest";

/** With a key it waits in the outbox too, and goes out as it will from there: without the terminal's id. */
async function send(call: WorkforceCall | null, idempotencyKey?: string) {
  if (!call) return blocked();
  const { path, body } = call;
  return idempotencyKey
    ? askWorkforce(path, { body, idempotencyKey })
    : changeAtTerminal(path, body);
}

/** Opens a session, in which payments and movements are booked from now on. */
export async function cashOpenBe(
  openingCash: number,
  note?: string,
  idempotencyKey?: string,
): Promise<WireResult<{ sessionId: number }>> {
  await leaveCountedSession();
  const result = await send(cashOpenCall(readCount(openingCash), note), idempotencyKey);
  if (!result.ok) return result;
  const { status, payload } = result;
  const sessionId = readWhole(payload.id);
  if (sessionId <= 0 || !Number.isSafeInteger(sessionId)) {
    const message = "Server tanpa id sesi";
    return { ok: false, reason: "error", code: "BAD_RESPONSE", message, status };
  }
  // An app that ends before it is stored would forget its drawer.
  await setCashSessionId(sessionId);
  return { ok: true, data: { sessionId } };
}

/** Sessions whose count was sent, and for all that is known hasn't arrived. */
const counted = new Set<string>();

/**
 * A session stays in force after its close failed, since its unpaid orders may still be paid. The
 * next shift must not go on with it: its own count would take the place of the one that waits.
 */
async function leaveCountedSession(): Promise<void> {
  const id = await getCashSessionId();
  if (!id) return;
  const closes = await loadPendingCashCloses();
  if (counted.has(id) || closes.some(({ sessionId }) => sessionId === id)) {
    await clearCashSessionId(id);
  }
}

export async function cashMoveBe(
  sessionId: string,
  type: CashMoveType,
  amount: number,
  reason: string,
  idempotencyKey?: string,
): Promise<WireResult<{ movementId: number }>> {
  const result = await send(cashMoveCall(sessionId, type, amount, reason), idempotencyKey);
  if (!result.ok) return result;
  return { ok: true, data: { movementId: readWhole(result.payload.id) } };
}

export type CashClose = {
  sessionId: number;
  status: string;
  /** The count is so far off that a manager has to approve it. */
  pendingManagerReview: boolean;
  expectedCash: number;
  actualCash: number;
  variance: number;
  /** The backend had closed it before, and says nothing of the amounts. */
  replayed: boolean;
};

/** Ends a session with what was counted in the drawer. */
export async function cashCloseBe(
  sessionId: string,
  actualCash: number,
  note?: string | null,
): Promise<WireResult<CashClose>> {
  const call = cashCloseCall(sessionId, readCount(actualCash), note);
  if (!call) return blocked();
  const id = sessionId.trim();
  counted.add(id);
  const result = await send(call);
  if (result.ok || isConflict(result, "SESSION_CLOSED")) {
    counted.delete(id);
    await clearCashSessionId(id);
    const amounts = readClose(result.ok ? result.payload : call.body);
    return { ok: true, data: { sessionId: Number(id), ...amounts, replayed: !result.ok } };
  }
  if (isConflict(result, "OPEN_POS_ORDERS")) return { ...result, message: wfTr("openOrders") };
  if (result.reason === "rejected") counted.delete(id);
  return result;
}

/** What the backend answers to a count. */
export function readClose(payload: JsonRecord): Omit<CashClose, "sessionId" | "replayed"> {
  const amount = (...names: string[]) => readOptionalNumber(firstNonNull(payload, ...names)) ?? 0;
  return {
    status: readStatus(payload),
    pendingManagerReview: firstNonNull(payload, "pendingManagerReview", "pending_review") === true,
    expectedCash: amount("expectedCash", "expected_cash"),
    actualCash: amount("actualCash", "actual_cash"),
    variance: amount("variance"),
  };
}

type CashApproval = {
  sessionId: number;
  status: string;
  approvedBy: string;
  /** The review was over before. */
  replayed: boolean;
};

/** A manager accepts what was counted in a session that waits for review. */
export async function cashApproveBe(
  sessionId: string,
  note: string,
): Promise<WireResult<CashApproval>> {
  const id = sessionId.trim();
  const result = await send(cashApproveCall(id, note));
  if (!result.ok && !isConflict(result, "REVIEW_NOT_PENDING")) return result;
  await clearPendingReviewSid(id);
  const payload = result.ok ? result.payload : {};
  const approvedBy = readText(firstNonNull(payload, "approvedBy", "approved_by")).trim();
  return {
    ok: true,
    data: {
      sessionId: Number(id),
      status: readStatus(payload),
      approvedBy,
      replayed: !result.ok,
    },
  };
}

const readStatus = ({ status }: JsonRecord) => readText(status).trim() || "CLOSED";
