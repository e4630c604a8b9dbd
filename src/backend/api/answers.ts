import {
  firstText,
  firstTextOrNumber,
  isRecord,
  type JsonRecord,
  readRecord,
} from "../../base/reading";

/** Opening the backend's answers. */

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

/** Why the backend refused, in a word; the empty text when it doesn't say. */
export function errorCodeOf(body: unknown): string {
  const { data, error } = readRecord(body);
  const code = readRecord(data).error ?? error;
  return typeof code === "string" ? code : "";
}

type BackendError = { code: string; message: string };

const CODES = ["code", "errorCode", "error_code"];
const MESSAGES = ["message", "msg", "errorMessage", "error_message", "detail"];
/** A number, or one with a letter, stands in every answer and tells no reason. */
const WORD = /^(?!E?\d+$)./i;

/**
 * Why the merchant's routes refused. They word it in several ways, so more places are looked at than
 * `errorCodeOf` knows.
 */
export function beErrorOf(body: unknown): BackendError {
  if (typeof body === "string") return { code: "", message: body.slice(0, 300) };
  const places = errorPlaces(body);
  const reason = firstText(places, ["error"]);
  return {
    code: reason
      ? firstText(places, CODES, WORD) || reason
      : firstTextOrNumber(places, [...CODES, "name"]),
    message: firstTextOrNumber(places, MESSAGES),
  };
}

/** Where a refusal may tell of itself, the closest first. */
function errorPlaces(body: unknown): JsonRecord[] {
  const { data, error } = readRecord(body);
  return [error, readRecord(error).data, readRecord(data).error, data, body].map(readRecord);
}

const REPLAY =
  /PAYMENT_ALREADY_RECORDED|IDEMPOTENCY_KEY_REUSED|ORDER_ALREADY_REFUNDED|ORDER_CLOSED|already[\s_-]?(exist|sync|recorded|refunded)|replayed|duplicate|TERKIRIM/i;

/** Whether the backend says that it had applied the request before. */
export function isReplaySuccess(body: unknown): boolean {
  if (!isRecord(body)) return false;
  if (body.replayed === true || readRecord(body.data).replayed === true) return true;
  const { code, message } = beErrorOf(body);
  return REPLAY.test(`${code} ${message}`);
}
