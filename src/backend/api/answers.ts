/** Opening the backend's answers. */

import {
  firstText,
  firstTextOrNumber,
  isRecord,
  type JsonRecord,
  readRecord,
} from "../../base/reading";

/**
 * Whether the backend itself has said it. A proxy or the login of a guest network answers in its place, and that
 * under the status of a success.
 */
export function isOwnAnswer(body: unknown): body is JsonRecord {
  return isRecord(body) && !Array.isArray(body);
}

/** Opens an answer's envelope. A body without one is its own data. */
export function unwrap(body: unknown): { success: boolean; data: unknown } {
  if (!isRecord(body) || !("data" in body)) return { success: true, data: body };
  return { success: body.success !== false, data: body.data ?? {} };
}

/** Whether the backend did what it was asked. Some of its refusals come with the status of a success. */
export function isDone(ok: boolean, body: unknown): boolean {
  return ok && !(isRecord(body) && body.success === false);
}

/** Some backends refuse as invalid whatever they don't know: without it, the same request may be fine. */
export function isInvalid({ status, body }: { status: number; body: unknown }): boolean {
  const { code } = readRefusal(body);
  // A wrong PIN is invalid as well, and must not be tried twice.
  const isAboutFields = code === "" || /VALIDATION|FIELD|BAD_REQUEST/i.test(code);
  return (status === 400 || status === 422) && isAboutFields;
}

type Refusal = {
  /** The reason in a word, to act upon; empty when there is none. */
  code: string;
  /** For texts and logs: without a reason, whatever else the answer calls itself. */
  label: string;
  /** For people. */
  message: string;
  /** More about the reason, such as what a bill would have to reach. */
  details: JsonRecord;
};

const CODES = ["code", "errorCode", "error_code"];
const MESSAGES = ["message", "msg", "errorMessage", "error_message", "detail"];
/** As in `PIN_REQUIRED`. A plain word beside it, such as "Unauthorized", only names the status. */
const REASON = /^[a-z]+(_[a-z0-9]+)+$/i;
/** A number, or one with a letter, stands in every answer and tells no reason. */
const WORD = /^(?!E?\d+$)./i;

/** Why the merchant refused, wherever the answer says so: in its error, in its data or beside them. */
export function readRefusal(body: unknown): Refusal {
  const errors = errorsIn(body);
  // The closest first.
  const places = [...errors, readRecord(readRecord(body).data), readRecord(body)];
  const error = firstText(places, ["error"]) || firstText(errors, CODES, WORD);
  const reason = REASON.test(error) ? error : error && (firstText(places, CODES, WORD) || error);
  return {
    // What the answer is about may have a code as well, such as a voucher.
    code: reason || firstText(places, CODES, REASON),
    label: reason || firstTextOrNumber(places, [...CODES, "name"]),
    message: firstTextOrNumber(places, MESSAGES),
    details: readRecord(places.map(({ details }) => details).find(isRecord)),
  };
}

function errorsIn(body: unknown): JsonRecord[] {
  const { data, error } = readRecord(body);
  return [error, readRecord(error).data, readRecord(data).error].map(readRecord);
}

export function errorCodeOf(body: unknown): string {
  return readRefusal(body).code;
}

/** What the backend says of a PIN: of a user's, a supervisor's or a terminal's. */
export const isAboutPin = (code: string) => /^((USER|SUPERVISOR|TERMINAL)_)?PIN_/.test(code);

/** What people are told of a refusal, and the log. */
export function beErrorOf(body: unknown): { code: string; message: string } {
  if (typeof body === "string") return { code: "", message: body.slice(0, 300) };
  const { label, message } = readRefusal(body);
  return { code: label, message };
}

const REPLAY =
  /PAYMENT_ALREADY_RECORDED|IDEMPOTENCY_KEY_REUSED|ORDER_ALREADY_REFUNDED|ORDER_CLOSED|already[\s_-]?(exist|sync|recorded|refunded)|replayed|duplicate|TERKIRIM/i;

/**
 * Whether another request has come under the key. As a rule that was the same one in other words; but where a
 * refusal has used the key up, nothing has been done.
 */
export const isKeyReused = (body: unknown): boolean =>
  readRefusal(body).code.toUpperCase() === "IDEMPOTENCY_KEY_REUSED";

/** Whether the backend says that it had applied the request before. */
export function isReplaySuccess(body: unknown): boolean {
  if (!isRecord(body)) return false;
  if (body.replayed === true || readRecord(body.data).replayed === true) return true;
  const { code, message } = beErrorOf(body);
  return REPLAY.test(`${code} ${message}`);
}
