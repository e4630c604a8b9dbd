/**
 * Sends requests about the merchant's orders and reservations, and waits 8 seconds at most for each
 * answer. A failure has a message for the cashier. Nothing is queued here.
 */

import { isRecord, type JsonRecord, readList, readRecord } from "../../base/reading";
import { beErrorOf, isReplaySuccess, unwrap } from "./answers";
import type { ApiRequestOptions } from "./apiFetch";
import { fillPath } from "./apiPath";
import {
  createMessageLookup,
  requestWithShortTimeout,
  type WireFailure,
  type WireResult,
} from "./requestResult";

export const wireTr = createMessageLookup({
  offline: "srv_offline",
  blocked: "srv_no_order",
  rejected: "srv_rejected",
  invalidTransition: "srv_bad_step",
});

/**
 * Whether a value can be an id of the backend, which is a positive whole number. A text with digits
 * isn't one.
 */
export function isServerId(id: unknown): id is number {
  return Number.isSafeInteger(id) && Number(id) > 0;
}

export function pathWithId(path: string, id: number | string): string {
  return fillPath(path, { id: String(id) });
}

/**
 * Changes a record in the backend, and returns the data of the answer. `path` must already contain
 * the record's id; `id` is only checked. A refusal because nothing is left to do
 * (`isReplaySuccess`) counts as a success too, unless `repeatable` is false.
 */
export async function sendOperation(
  id: number,
  path: string,
  options: ApiRequestOptions,
  { repeatable = true, ask = requestWithShortTimeout } = {},
): Promise<WireResult<unknown>> {
  if (!isServerId(id)) return blockedFailure();
  const answer = await ask(path, options);
  if (answer.is === "silent") return offlineFailure();
  if (answer.is === "taken") return { ok: true, data: answer.data };
  const { status, body } = answer;
  return repeatable && status === 409 && isReplaySuccess(body)
    ? { ok: true, data: { ...readRecord(unwrap(body).data), replayed: true } }
    : rejectedFailure(status, body);
}

/**
 * `replayed`: nothing was changed now, because the backend had already carried out the request or
 * has closed the order.
 */
export type OperationResult = { replayed: boolean };

export function toOperationResult(result: WireResult<unknown>): WireResult<OperationResult> {
  return result.ok ? { ok: true, data: { replayed: isReplaySuccess(result.data) } } : result;
}

/**
 * Fetches a list with a single request, so a long list may be incomplete (`pullList` fetches whole
 * lists). The list is the whole answer, or its field `member`. Leaves out rows for which `toRow`
 * returns null.
 */
export async function pullRows<Row>(
  path: string,
  params: Record<string, number>,
  member: string,
  toRow: (row: JsonRecord) => Row | null,
): Promise<WireResult<Row[]>> {
  const answer = await requestWithShortTimeout(path, { method: "GET", params });
  if (answer.is === "silent") return offlineFailure();
  if (answer.is === "refused") return { ...rejectedFailure(answer.status, null), reason: "error" };
  const rows = Array.isArray(answer.data) ? answer.data : readRecord(answer.data)[member];
  return { ok: true, data: mapRows(rows, toRow) };
}

export function mapRows<Row>(rows: unknown, toRow: (row: JsonRecord) => Row | null): Row[] {
  return readList(rows)
    .filter(isRecord)
    .map(toRow)
    .filter((row) => row !== null);
}

export function offlineFailure(): WireFailure {
  return { ok: false, reason: "offline", message: wireTr("offline") };
}

export function blockedFailure(): WireFailure {
  return { ok: false, reason: "blocked", message: wireTr("blocked") };
}

export function rejectedFailure(status: number, body: unknown): WireFailure {
  const { code, message } = beErrorOf(body);
  return {
    ok: false,
    reason: "rejected",
    code: code || String(status),
    message: wireTr("rejected", { m: message || code || `HTTP ${status}` }),
  };
}
