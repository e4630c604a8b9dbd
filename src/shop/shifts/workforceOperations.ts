/** Creates the queue entries about shifts and drawers. */

import { isTemporaryFailure } from "../../backend/api/backendReach";
import type { WireResult } from "../../backend/api/requestResult";
import {
  type CashMoveType,
  W1_OP_CASH_APPROVE,
  W1_OP_CASH_CLOSE,
  W1_OP_CASH_MOVE,
  W1_OP_CASH_OPEN,
  W1_OP_CLOCK_IN,
  W1_OP_CLOCK_OUT,
  type WorkforceOpPayload,
} from "../../backend/outbox/entries";
import { readCount, readText } from "../../base/reading";
import { isServerSessionId } from "../drawer/cashSession";

export function clockInPayload(userId?: string | null): WorkforceOpPayload {
  return { op: W1_OP_CLOCK_IN, ...(userId ? { userId } : {}) };
}

export function clockOutPayload(userId?: string | null): WorkforceOpPayload {
  return { op: W1_OP_CLOCK_OUT, ...(userId ? { userId } : {}) };
}

export function cashOpenPayload(
  openingCash: number,
  note?: string,
): WorkforceOpPayload & { op: typeof W1_OP_CASH_OPEN } {
  return { op: W1_OP_CASH_OPEN, openingCash: readCount(openingCash), ...noteField(note) };
}

/**
 * `sessionId`: the cash session that was open when the cash moved. When the entry is sent, a later
 * session may be open.
 */
export function cashMovePayload(
  type: CashMoveType,
  amount: number,
  reason: string,
  sessionId?: string | null,
): WorkforceOpPayload & { op: typeof W1_OP_CASH_MOVE } {
  return {
    op: W1_OP_CASH_MOVE,
    type,
    amount: readCount(amount),
    reason: limitNote(reason),
    ...(isServerSessionId(sessionId) ? { serverSessionId: readText(sessionId).trim() } : {}),
  };
}

export function cashClosePayload(actualCash: number, note?: string): WorkforceOpPayload {
  return { op: W1_OP_CASH_CLOSE, actualCash: readCount(actualCash), ...noteField(note) };
}

export function cashApprovePayload(sessionId: string, note: string): WorkforceOpPayload {
  const serverSessionId = readText(sessionId).trim();
  return { op: W1_OP_CASH_APPROVE, serverSessionId, note: limitNote(note) };
}

/** Shortens a note to the 500 characters that the backend accepts. */
export function limitNote(text: string | null | undefined): string {
  return readText(text).trim().slice(0, 500);
}

/** Returns the note as a field of a request or entry. An empty note is left out. */
export function noteField(text: string | null | undefined): { note?: string } {
  const note = limitNote(text);
  return note ? { note } : {};
}

/** Whether a failed operation should be queued and sent again later. */
export function shouldQueueW1(result: WireResult<unknown>): boolean {
  if (result.ok) return false;
  const { reason, status = 0 } = result;
  return (
    reason === "offline" || (reason === "error" && (status === 0 || isTemporaryFailure(status)))
  );
}

/**
 * Returns the backend's name for a direction of petty cash, such as "masuk" (in); null if the
 * direction is unknown.
 */
export function mapArusToMoveType(direction: string): CashMoveType | null {
  switch (readText(direction).trim().toLowerCase()) {
    case "masuk":
    case "in":
    case "paid_in":
      return "PAID_IN";
    case "keluar":
    case "out":
    case "paid_out":
      return "PAID_OUT";
    case "drop":
    case "cash_drop":
      return "CASH_DROP";
    default:
      return null;
  }
}
