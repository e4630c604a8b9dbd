/**
 * Opens, closes and approves the backend's cash sessions. A cash session is the backend's record of
 * one drawer, from its opening to its count.
 */

import type { WireResult } from "../../backend/api/requestResult";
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
import {
  buildCashApproveRequest,
  buildCashCloseRequest,
  buildCashMoveRequest,
  buildCashOpenRequest,
  type WorkforceCall,
} from "./buildWorkforceRequests";
import { loadPendingCashCloses } from "./pendingCashCloses";
import {
  isConflict,
  missingFieldFailure,
  postWithTerminalId,
  sendWorkforceRequest,
  wfTr,
} from "./workforceRequest";

/**
 * Sends a request about a cash session. `idempotencyKey`: the key of a queue entry for the same
 * request. The push may send that entry too, and both requests must be equal. So the terminal's id
 * is left out here, as the push does.
 */
async function sendCashRequest(call: WorkforceCall | null, idempotencyKey?: string) {
  if (!call) return missingFieldFailure();
  const { path, body } = call;
  return idempotencyKey
    ? sendWorkforceRequest(path, { body, idempotencyKey })
    : postWithTerminalId(path, body);
}

/**
 * Opens a cash session in the backend. From now on, payments and cash movements are booked in it.
 */
export async function cashOpenBe(
  openingCash: number,
  note?: string,
  idempotencyKey?: string,
): Promise<WireResult<{ sessionId: number }>> {
  await clearCountedSession();
  const result = await sendCashRequest(
    buildCashOpenRequest(readCount(openingCash), note),
    idempotencyKey,
  );
  if (!result.ok) return result;
  const { status, payload } = result;
  const sessionId = readWhole(payload.id);
  if (sessionId <= 0 || !Number.isSafeInteger(sessionId)) {
    const message = "Server tanpa id sesi";
    return { ok: false, reason: "error", code: "BAD_RESPONSE", message, status };
  }
  // Waits until the id is stored. If the app ended before that, the till would have lost its
  // session.
  await setCashSessionId(sessionId);
  return { ok: true, data: { sessionId } };
}

/**
 * The ids of sessions whose count was sent, until the backend accepts it or refuses it for good. A
 * refusal because of unpaid orders isn't final.
 */
const countedSessions = new Set<string>();

/**
 * Stops using a session that was counted but isn't closed in the backend yet. Otherwise the next
 * shift's cash could be booked in it.
 */
async function clearCountedSession(): Promise<void> {
  const id = await getCashSessionId();
  if (!id) return;
  const closes = await loadPendingCashCloses();
  if (countedSessions.has(id) || closes.some(({ sessionId }) => sessionId === id)) {
    await clearCashSessionId(id);
  }
}

/** Books cash that was put into the drawer or taken out of it. */
export async function cashMoveBe(
  sessionId: string,
  type: CashMoveType,
  amount: number,
  reason: string,
  idempotencyKey?: string,
): Promise<WireResult<{ movementId: number }>> {
  const result = await sendCashRequest(
    buildCashMoveRequest(sessionId, type, amount, reason),
    idempotencyKey,
  );
  if (!result.ok) return result;
  return { ok: true, data: { movementId: readWhole(result.payload.id) } };
}

export type CashClose = {
  sessionId: number;
  status: string;
  /** The count differs so much from the expected cash that a manager has to approve it. */
  pendingManagerReview: boolean;
  expectedCash: number;
  actualCash: number;
  variance: number;
  /**
   * The session was already closed in the backend. The backend then sends no amounts:
   * `expectedCash` and `variance` are 0.
   */
  replayed: boolean;
};

/** Closes a session with the cash that was counted in its drawer. */
export async function cashCloseBe(
  sessionId: string,
  actualCash: number,
  note?: string | null,
): Promise<WireResult<CashClose>> {
  const call = buildCashCloseRequest(sessionId, readCount(actualCash), note);
  if (!call) return missingFieldFailure();
  const id = sessionId.trim();
  countedSessions.add(id);
  const result = await sendCashRequest(call);
  if (result.ok || isConflict(result, "SESSION_CLOSED")) {
    countedSessions.delete(id);
    await clearCashSessionId(id);
    const amounts = readCloseAnswer(result.ok ? result.payload : call.body);
    return { ok: true, data: { sessionId: Number(id), ...amounts, replayed: !result.ok } };
  }
  if (isConflict(result, "OPEN_POS_ORDERS")) return { ...result, message: wfTr("openOrders") };
  if (result.reason === "rejected") countedSessions.delete(id);
  return result;
}

/** Reads the backend's answer to a count. */
export function readCloseAnswer(payload: JsonRecord): Omit<CashClose, "sessionId" | "replayed"> {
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
  /** Whether the count was already approved before this request, or needs no approval. */
  replayed: boolean;
};

/**
 * Approves the count of a session. The backend refuses this if the signed-in user isn't a manager.
 */
export async function cashApproveBe(
  sessionId: string,
  note: string,
): Promise<WireResult<CashApproval>> {
  const id = sessionId.trim();
  const result = await sendCashRequest(buildCashApproveRequest(id, note));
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
