/**
 * Builds the backend requests about drawers, attendance and the end of the day, for direct sending
 * and for the queue. A function returns null if a required value is missing or invalid, for example
 * the session's id.
 */

import { ApiPath, fillPath } from "../../backend/api/apiPath";
import { type JsonRecord, readText, readWhole } from "../../base/reading";
import { isServerSessionId } from "../drawer/cashSession";
import { limitNote, noteField } from "./workforceOperations";

export type WorkforceCall = { path: string; body: JsonRecord };

export const buildClockInRequest = (): WorkforceCall => ({
  path: ApiPath.merchantClockIn,
  body: {},
});

export const buildClockOutRequest = (): WorkforceCall => ({
  path: ApiPath.merchantClockOut,
  body: {},
});

export function buildDayCloseRequest(date: unknown): WorkforceCall {
  const day = readText(date).trim();
  return { path: ApiPath.merchantEodClose, body: day ? { date: day } : {} };
}

export function buildCashOpenRequest(cash: unknown, note: unknown): WorkforceCall | null {
  const openingCash = readWhole(cash);
  if (openingCash < 0) return null;
  const body = { registerId: 0, openingCash, ...noteField(readText(note)) };
  return { path: ApiPath.merchantCashOpen, body };
}

export function buildCashMoveRequest(
  sessionId: string,
  kind: unknown,
  money: unknown,
  why: unknown,
): WorkforceCall | null {
  const type = readText(kind).trim().toUpperCase();
  const amount = readWhole(money);
  const reason = limitNote(readText(why));
  const isComplete = /^(PAID_IN|PAID_OUT|CASH_DROP)$/.test(type) && amount > 0 && reason !== "";
  return isComplete
    ? buildSessionRequest(ApiPath.merchantCashMove, sessionId, { type, amount, reason })
    : null;
}

export function buildCashCloseRequest(
  sessionId: string,
  cash: unknown,
  note: unknown,
): WorkforceCall | null {
  const actualCash = readWhole(cash);
  if (actualCash < 0) return null;
  const body = { actualCash, ...noteField(readText(note)) };
  return buildSessionRequest(ApiPath.merchantCashClose, sessionId, body);
}

export function buildCashApproveRequest(sessionId: string, text: unknown): WorkforceCall | null {
  const note = limitNote(readText(text));
  return note ? buildSessionRequest(ApiPath.merchantCashApprove, sessionId, { note }) : null;
}

function buildSessionRequest(path: string, id: string, body: JsonRecord): WorkforceCall | null {
  const sessionId = readText(id).trim();
  return isServerSessionId(sessionId) ? { path: fillPath(path, { sessionId }), body } : null;
}
