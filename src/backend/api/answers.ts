/** Reads the backend's answers: their data, and why a request was refused. */

import {
  firstText,
  firstTextOrNumber,
  isRecord,
  type JsonRecord,
  readRecord,
} from "../../base/reading";

/**
 * Whether the body is a JSON object, as most answers of the backend are. A proxy, or the login page
 * of a guest network, may answer in the backend's place, even with a success status.
 */
export function isBackendAnswer(body: unknown): body is JsonRecord {
  return isRecord(body) && !Array.isArray(body);
}

/**
 * Returns the field `data` of an answer, or an empty object if the field is `null`. A body without
 * that field is returned whole. `success` is false if a body with `data` says that the request has
 * failed.
 */
export function unwrap(body: unknown): { success: boolean; data: unknown } {
  if (!isRecord(body) || !("data" in body)) return { success: true, data: body };
  return { success: body.success !== false, data: body.data ?? {} };
}

/**
 * Whether the backend did what was requested. Some refusals have a success status, but `success:
 * false` in the body.
 */
export function hasSucceeded(ok: boolean, body: unknown): boolean {
  return ok && !(isRecord(body) && body.success === false);
}

/**
 * Whether the backend seems to have refused the request because of its fields. Some backends refuse
 * fields that they don't know, so the same request with fewer fields may be accepted.
 */
export function isRefusedAsInvalid({ status, body }: { status: number; body: unknown }): boolean {
  const { code } = readRefusal(body);
  // A wrong PIN is refused with the same status. It doesn't count here, because a wrong PIN must
  // not be sent twice.
  const isAboutFields = code === "" || /VALIDATION|FIELD|BAD_REQUEST/i.test(code);
  return (status === 400 || status === 422) && isAboutFields;
}

type Refusal = {
  /**
   * The reason as a code, such as `PIN_REQUIRED`, for callers that react to it. Empty if there is
   * none.
   */
  code: string;
  /**
   * The code for texts and logs: the reason if there is one, else any other code or name in the
   * answer.
   */
  label: string;
  /** The backend's text for the user. */
  message: string;
  /** More about the reason, such as the minimum spend of a voucher. */
  details: JsonRecord;
};

const CODE_FIELDS = ["code", "errorCode", "error_code"];
const MESSAGE_FIELDS = ["message", "msg", "errorMessage", "error_message", "detail"];
/**
 * Matches codes that give a reason, such as `PIN_REQUIRED`. A single word, such as "Unauthorized",
 * often only repeats the status.
 */
const REASON_CODE = /^[a-z]+(_[a-z0-9]+)+$/i;
/** Matches any code except a mere number, such as "422" or "E422", which gives no reason. */
const NON_NUMERIC_CODE = /^(?!E?\d+$)./i;

/**
 * Reads why the backend refused a request. The reason may be in the answer's error, in its data or
 * beside them.
 */
export function readRefusal(body: unknown): Refusal {
  const errors = errorsIn(body);
  // The fields of the error itself come first.
  const places = [...errors, readRecord(readRecord(body).data), readRecord(body)];
  const error = firstText(places, ["error"]) || firstText(errors, CODE_FIELDS, NON_NUMERIC_CODE);
  const reason = REASON_CODE.test(error)
    ? error
    : error && (firstText(places, CODE_FIELDS, NON_NUMERIC_CODE) || error);
  return {
    // `places` includes the answer's data, which may have a code of their own, such as a voucher's.
    // So only a code that gives a reason counts here.
    code: reason || firstText(places, CODE_FIELDS, REASON_CODE),
    label: reason || firstTextOrNumber(places, [...CODE_FIELDS, "name"]),
    message: firstTextOrNumber(places, MESSAGE_FIELDS),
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

/** Whether an error code is about a PIN: that of a user, a supervisor or a terminal. */
export const isPinErrorCode = (code: string) => /^((USER|SUPERVISOR|TERMINAL)_)?PIN_/.test(code);

/** The code and message of a refusal, for texts and logs. */
export function beErrorOf(body: unknown): { code: string; message: string } {
  if (typeof body === "string") return { code: "", message: body.slice(0, 300) };
  const { label, message } = readRefusal(body);
  return { code: label, message };
}

const REPLAY =
  /PAYMENT_ALREADY_RECORDED|IDEMPOTENCY_KEY_REUSED|ORDER_ALREADY_REFUNDED|ORDER_CLOSED|already[\s_-]?(exist|sync|recorded|refunded)|replayed|duplicate|TERKIRIM/i;

/**
 * Whether the backend refused the request because an earlier request had the same idempotency key.
 * Usually the earlier one was the same change with other fields, and has been booked. But if the
 * earlier one was refused, nothing has been booked.
 */
export const isKeyReused = (body: unknown): boolean =>
  readRefusal(body).code.toUpperCase() === "IDEMPOTENCY_KEY_REUSED";

/**
 * Whether the answer means that nothing is left to do: the backend had already carried out the
 * request, or has closed the order. Also true for a reused idempotency key, although nothing may
 * have been booked under it (`isKeyReused`).
 */
export function isReplaySuccess(body: unknown): boolean {
  if (!isRecord(body)) return false;
  if (body.replayed === true || readRecord(body.data).replayed === true) return true;
  const { code, message } = beErrorOf(body);
  return REPLAY.test(`${code} ${message}`);
}
