/**
 * Sends requests about shifts and drawers directly. Nothing is queued here: the caller decides what
 * to do after a failure.
 */

import { beErrorOf } from "../../backend/api/answers";
import type { ApiRequestOptions } from "../../backend/api/apiFetch";
import { isTemporaryFailure } from "../../backend/api/backendReach";
import type { ClassifiedAnswer } from "../../backend/api/classifyAnswer";
import {
  createMessageLookup,
  requestWithShortTimeout,
  type WireFailure,
} from "../../backend/api/requestResult";
import { type JsonRecord, readId, readRecord } from "../../base/reading";
import { getTerminal } from "../../session/binding";

export { isOnlineMode as isW1Online } from "../../backend/api/requestResult";
/** The timeout of requests about shifts and drawers, in milliseconds. */
export { IMMEDIATE_TIMEOUT_MS as BE_WF_TIMEOUT_MS } from "../../base/withTimeout";

export const wfTr = createMessageLookup({
  offline: "srv_offline",
  blocked: "end_srv_no_session",
  rejected: "end_srv_rejected",
  openOrders: "end_srv_open_orders",
});

/** An accepted request. `payload`: the data of the answer. */
type Accepted = { ok: true; status: number; payload: JsonRecord };

export async function sendWorkforceRequest(
  path: string,
  options: ApiRequestOptions,
): Promise<Accepted | WireFailure> {
  return readAnswer(await requestWithShortTimeout(path, options));
}

/**
 * Sends a change together with this terminal's id. If the backend doesn't know the terminal, sends
 * the change again without the id.
 */
export async function postWithTerminalId(
  path: string,
  fields: JsonRecord,
): Promise<Accepted | WireFailure> {
  const body = stripPin(fields);
  const terminalId = terminalStamp();
  if (terminalId) {
    const answer = await requestWithShortTimeout(path, { body: { ...body, terminalId } });
    if (!isTerminalRefused(answer)) return readAnswer(answer);
  }
  return sendWorkforceRequest(path, { body });
}

/** The backend's id of this terminal; 0 if this device has no valid one. */
export function terminalStamp(): number {
  return readId(getTerminal().terminalIdBe) ?? 0;
}

/** Removes the PIN from a request. The backend doesn't need it for shifts and drawers. */
export function stripPin(body: JsonRecord): JsonRecord {
  return Object.fromEntries(Object.entries(body).filter(([name]) => name.toLowerCase() !== "pin"));
}

function isTerminalRefused(answer: ClassifiedAnswer): boolean {
  if (answer.is !== "refused") return false;
  const { status, label } = answer;
  return (
    (status === 404 && label === "TERMINAL_NOT_FOUND") ||
    (status === 400 && label === "INVALID_TERMINAL")
  );
}

function readAnswer(answer: ClassifiedAnswer): Accepted | WireFailure {
  const { is, status, body } = answer;
  if (is === "taken") return { ok: true, status, payload: readRecord(answer.data) };
  // An overloaded or failing server may still say what is wrong.
  if (is === "silent" && !isTemporaryFailure(status))
    return { ok: false, reason: "offline", message: wfTr("offline") };
  const { code, message } = beErrorOf(body);
  const failure = { ok: false as const, code: code || `HTTP_${status}`, status };
  return is === "silent"
    ? { ...failure, reason: "error", message: message || wfTr("offline") }
    : {
        ...failure,
        reason: "rejected",
        message: wfTr("rejected", { m: (message || code || `HTTP ${status}`).replace(/\.$/, "") }),
      };
}

/** The result of a request that isn't sent, because a required field is missing. */
export function missingFieldFailure(): WireFailure {
  return { ok: false, reason: "blocked", message: wfTr("blocked") };
}

/** Whether the backend refused the request as a conflict (409) with one of these codes. */
export function isConflict({ status, code }: WireFailure, ...codes: string[]): boolean {
  return status === 409 && codes.includes(code ?? "");
}
