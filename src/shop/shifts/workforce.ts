/**
 * Clocks the signed-in user in and out in the backend, and closes the branch's business day there.
 */

import { ApiPath } from "../../backend/api/apiPath";
import type { WireResult } from "../../backend/api/requestResult";
import {
  firstNonNull,
  isRecord,
  type JsonRecord,
  readCount,
  readList,
  readText,
} from "../../base/reading";
import {
  buildClockInRequest,
  buildClockOutRequest,
  buildDayCloseRequest,
  type WorkforceCall,
} from "./buildWorkforceRequests";
import { isConflict, postWithTerminalId, sendWorkforceRequest } from "./workforceRequest";

/** `replayed`: the user was clocked in or out already. `shiftId` is then 0. */
type ClockedShift = { shiftId: number; replayed: boolean };

export function clockInBe(): Promise<WireResult<ClockedShift>> {
  return sendClockRequest(buildClockInRequest());
}

export function clockOutBe(): Promise<WireResult<ClockedShift>> {
  return sendClockRequest(buildClockOutRequest(), "NO_OPEN_SHIFT");
}

async function sendClockRequest(
  { path, body }: WorkforceCall,
  ...doneCodes: string[]
): Promise<WireResult<ClockedShift>> {
  const result = await postWithTerminalId(path, body);
  if (result.ok) {
    const shiftId = readCount(result.payload.id);
    return { ok: true, data: { shiftId, replayed: false } };
  }
  const codes = ["SHIFT_ALREADY_OPEN", "SESSION_CLOSED", "SHIFT_ALREADY_CLOSED", ...doneCodes];
  return isConflict(result, ...codes) ? { ok: true, data: { shiftId: 0, replayed: true } } : result;
}

type EodPreview = {
  /** The business day that would be closed, as the backend writes it. */
  businessDate: string;
  /** Messages that say what must be done first, such as counting a drawer. */
  blockers: string[];
  canClose: boolean;
};

/**
 * Asks the backend whether a business day can be closed. `date`: the branch's current day if
 * missing.
 */
export async function eodPreviewBe(date?: string): Promise<WireResult<EodPreview>> {
  const result = await sendWorkforceRequest(ApiPath.merchantEodPreview, {
    method: "GET",
    params: date?.trim() ? { date: date.trim() } : {},
  });
  if (!result.ok) return result;
  const { payload } = result;
  const snapshot = snapshotOf(payload);
  const blockers = readList(snapshot.blockers ?? payload.blockers)
    .filter((each) => typeof each === "string" || Number.isFinite(each))
    .map((each) => String(each).trim())
    .filter(Boolean);
  const canClose = payload.canClose ?? snapshot.canClose;
  return {
    ok: true,
    data: {
      businessDate: readText(firstNonNull(snapshot, "businessDate", "business_date")).trim(),
      blockers,
      canClose: typeof canClose === "boolean" ? canClose : blockers.length === 0,
    },
  };
}

/** Closes the branch's business day. `date`: the current day if missing. */
export async function eodCloseBe(date?: string): Promise<WireResult<{ businessDate: string }>> {
  const { path, body } = buildDayCloseRequest(date);
  const result = await sendWorkforceRequest(path, { body });
  if (!result.ok) return result;
  const businessDate =
    readText(snapshotOf(result.payload).businessDate).trim() || readText(body.date);
  return { ok: true, data: { businessDate } };
}

function snapshotOf(payload: JsonRecord): JsonRecord {
  return isRecord(payload.snapshot) ? payload.snapshot : payload;
}
