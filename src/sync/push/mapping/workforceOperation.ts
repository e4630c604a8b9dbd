import { beErrorOf, unwrap } from "../../../backend/api/answers";
import {
  W1_OP_CASH_APPROVE,
  W1_OP_CASH_CLOSE,
  W1_OP_CASH_MOVE,
  W1_OP_CASH_OPEN,
  W1_OP_CLOCK_IN,
  W1_OP_CLOCK_OUT,
  W1_OP_EOD_CLOSE,
  type WorkforceOpPayload,
} from "../../../backend/outbox/entries";
import { canStillBeSent } from "../../../backend/outbox/failedTries";
import type { OutboxItem } from "../../../backend/outbox/outboxItem";
import { findUnsentItems } from "../../../backend/outbox/unsentItems";
import { type JsonRecord, readRecord, readText, readWhole } from "../../../base/reading";
import {
  clearCashSessionId,
  clearPendingReviewSid,
  getCashSessionId,
  isServerSessionId,
} from "../../../shop/drawer/cashSession";
import {
  buildCashApproveRequest,
  buildCashCloseRequest,
  buildCashMoveRequest,
  buildCashOpenRequest,
  buildClockInRequest,
  buildClockOutRequest,
  buildDayCloseRequest,
  type WorkforceCall,
} from "../../../shop/shifts/buildWorkforceRequests";
import { readCloseAnswer } from "../../../shop/shifts/cashRegister";
import { mustCountAwaitCash, storeCountForApproval } from "../../../shop/shifts/flushCashCloses";
import {
  dropPendingCashClose,
  type PendingCashClose,
} from "../../../shop/shifts/pendingCashCloses";
import { findDrawerOfShift, saveSessionOfShift } from "../../../shop/shifts/shiftDrawer";
import { limitNote } from "../../../shop/shifts/workforceOperations";
import { missingIdMessage } from "../missingId";
import type { OperationRequest } from "./merchantOperation";

export type WorkforceRequest = OperationRequest & {
  /**
   * Stores what the device needs from the backend's answer. Resolves to an empty text, or to a
   * message for the user if the answer lacks an id. Without that id, later changes can't be
   * reported.
   */
  afterSend?: (answer: unknown) => Promise<string>;
  /** The cash count with which this request closes a drawer. */
  closes?: Omit<PendingCashClose, "at">;
};

/**
 * Why an entry isn't sent now. `blocked`: it can't be sent. `waiting`: the backend must open the
 * drawer first. `count`: a cash count, which `flushPendingCashCloses` sends later, after the cash
 * that it includes.
 */
type NotSendable = { blocked: string } | { waiting: string } | { count: PendingCashClose };

/**
 * Builds the request for an operation on working hours, shifts or drawers, or says why it isn't
 * sent now. Returns null for any other entry.
 */
export async function krWorkforceOp(
  item: OutboxItem,
): Promise<WorkforceRequest | NotSendable | null> {
  const { id, kind, payload } = item;
  if (kind !== "other") return null;
  const withIdempotencyKey = (call: WorkforceCall) => ({ ...call, idempotencyKey: id });
  const op = payload.op as WorkforceOpPayload["op"];
  switch (op) {
    case W1_OP_CLOCK_IN:
      return withIdempotencyKey(buildClockInRequest());
    case W1_OP_CLOCK_OUT:
      return withIdempotencyKey(buildClockOutRequest());
    case W1_OP_EOD_CLOSE:
      return withIdempotencyKey(buildDayCloseRequest(payload.date));
    case W1_OP_CASH_OPEN: {
      const call = buildCashOpenRequest(payload.openingCash, payload.note);
      if (!call) return { blocked: "beWorkforce: cash-open butuh openingCash >= 0" };
      const afterSend = async (answer: unknown) => {
        const { id: sessionId } = readRecord(unwrap(answer).data);
        await saveSessionOfShift(readText(payload.shiftId), readText(sessionId));
        return isServerSessionId(sessionId) ? "" : missingIdMessage("drawer");
      };
      return { ...withIdempotencyKey(call), afterSend };
    }
    case W1_OP_CASH_MOVE:
    case W1_OP_CASH_APPROVE:
    case W1_OP_CASH_CLOSE:
      return toCashSessionRequest(item);
    default:
      // Doesn't compile while a workforce entry has no case above.
      op satisfies never;
      return null;
  }
}

async function toCashSessionRequest(item: OutboxItem): Promise<WorkforceRequest | NotSendable> {
  const { id: idempotencyKey, payload } = item;
  const sessionId = await findSessionId(payload);
  if (!sessionId) {
    const shiftId = readText(payload.shiftId) || undefined;
    // Only waits for an opening that may still succeed. Otherwise this entry would hold up the next
    // drawer for good.
    return findUnsentItems(W1_OP_CASH_OPEN, { shiftId }).some(canStillBeSent)
      ? { waiting: "beWorkforce: menunggu sesi kas hasil open (retry)" }
      : { blocked: "beWorkforce: tanpa id sesi kas server + tanpa open tertunda" };
  }
  const { amount, note, reason, type } = payload;
  switch (payload.op) {
    case W1_OP_CASH_MOVE: {
      const call = buildCashMoveRequest(sessionId, type, amount, reason);
      return call
        ? { ...call, idempotencyKey }
        : { blocked: "beWorkforce: move butuh type enum + amount > 0 + reason" };
    }
    case W1_OP_CASH_APPROVE: {
      const call = buildCashApproveRequest(sessionId, note);
      if (!call) return { blocked: "beWorkforce: approve butuh note 1-500 char (aturan server)" };
      const afterSend = async () => {
        await clearPendingReviewSid(sessionId);
        return "";
      };
      return { ...call, idempotencyKey, afterSend };
    }
    default:
      return toCloseRequest(item, sessionId);
  }
}

async function toCloseRequest(
  { id, payload, triedAt, isRefused }: OutboxItem,
  sessionId: string,
): Promise<WorkforceRequest | NotSendable> {
  const call = buildCashCloseRequest(sessionId, payload.actualCash, payload.note);
  if (!call) return { blocked: "beWorkforce: cash-close butuh actualCash >= 0" };
  const closes = {
    sessionId,
    actualCash: readWhole(payload.actualCash),
    note: limitNote(readText(payload.note)) || null,
  };
  const at = new Date().toISOString();
  const shiftId = readText(payload.shiftId);
  if (shiftId) return { count: { ...closes, ...(await findDrawerOfShift(shiftId)), shiftId, at } };
  // Entries of older app versions don't name a shift.
  if (await mustCountAwaitCash(sessionId)) return { count: { ...closes, at } };
  return {
    ...call,
    idempotencyKey: id,
    afterSend: async (answer) => {
      // Another session may have been opened since. That one is kept.
      await clearCashSessionId(sessionId);
      await dropPendingCashClose({ sessionId });
      const isClosed = beErrorOf(answer).code === "SESSION_CLOSED";
      const replayed = isClosed && triedAt !== undefined && !isRefused;
      await storeCountForApproval(sessionId, {
        ...readCloseAnswer(readRecord(unwrap(answer).data)),
        replayed,
      });
      return "";
    },
    closes,
  };
}

/**
 * Returns the id of the cash session for this entry: the one that it names, else that of its shift.
 * For an entry without a shift, it is the session that is open now. Returns null or an empty text
 * if this device has no such id.
 */
async function findSessionId({ serverSessionId, shiftId }: JsonRecord): Promise<string | null> {
  if (isServerSessionId(serverSessionId)) return readText(serverSessionId).trim();
  return shiftId ? (await findDrawerOfShift(readText(shiftId))).sessionId : getCashSessionId();
}
