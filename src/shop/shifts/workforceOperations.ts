/** What the backend is told of shifts and drawers, now or later from the outbox. */

import { isTroubled } from "../../backend/api/reach";
import type { WireResult } from "../../backend/api/wire";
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

/** `sessionId`: the session that was open when the cash moved; another may be by the time it is sent. */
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
    reason: toNote(reason),
    ...(isServerSessionId(sessionId) ? { serverSessionId: readText(sessionId).trim() } : {}),
  };
}

export function cashClosePayload(actualCash: number, note?: string): WorkforceOpPayload {
  return { op: W1_OP_CASH_CLOSE, actualCash: readCount(actualCash), ...noteField(note) };
}

export function cashApprovePayload(sessionId: string, note: string): WorkforceOpPayload {
  const serverSessionId = readText(sessionId).trim();
  return { op: W1_OP_CASH_APPROVE, serverSessionId, note: toNote(note) };
}

/** As much of a text as the backend takes. */
export function toNote(text: string | null | undefined): string {
  return readText(text).trim().slice(0, 500);
}

/** An empty note is left out. */
export function noteField(text: string | null | undefined): { note?: string } {
  const note = toNote(text);
  return note ? { note } : {};
}

/** Whether an operation that failed is worth sending again, later and from the outbox. */
export function shouldQueueW1(result: WireResult<unknown>): boolean {
  if (result.ok) return false;
  const { reason, status = 0 } = result;
  return reason === "offline" || (reason === "error" && (status === 0 || isTroubled(status)));
}

/** What the backend calls a direction of petty cash; null for one that moves no cash. */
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
