/** Sends a user name and password to the backend, and reads what its answer means. */

import { getApiMode } from "../../backend/api/apiMode";
import { ApiPath } from "../../backend/api/apiPath";
import { classifySignInAnswer } from "../../backend/api/classifyAnswer";
import { apiPost } from "../../backend/api/httpRequests";
import { isRecord, type JsonRecord, parseJson, readRecord, readText } from "../../base/reading";
import { userIdOf } from "./answer";
import { cancelPendingSignOut, runInSignInOrder } from "./signOuts";

type StaffLoginRequest = {
  username: string;
  password: string;
  deviceId: string;
  terminalCode?: string;
  terminalPin?: string;
  merchantId?: number;
};

export type StaffLoginResult = {
  /** The backend gave a usable answer. */
  reached: boolean;
  /**
   * The HTTP status; 0 without a usable answer. If the backend refuses with the status of a success
   * and `success: false`, this is 401.
   */
  status: number;
  body: JsonRecord;
};

/**
 * The timeout of one try: long enough for a slow connection. Without an answer, the request is sent
 * once more.
 */
const TRY_TIMEOUT_MS = 15_000;
const MAX_TRIES = 2;

const NO_ANSWER: StaffLoginResult = { reached: false, status: 0, body: {} };

export async function callStaffLogin(
  request: StaffLoginRequest,
  options: { timeoutMs?: number; signal?: AbortSignal } = {},
): Promise<StaffLoginResult> {
  if (getApiMode() === "local") return NO_ANSWER;
  return runInSignInOrder(async () => {
    for (let tries = 0; tries < MAX_TRIES && !options.signal?.aborted; tries += 1) {
      const result = await sendLogin(request, options).catch(() => null);
      if (!result) continue;
      if (hasSessionMaterial(result)) cancelPendingSignOut(userIdOf(result.body), request.username);
      return result;
    }
    return NO_ANSWER;
  });
}

async function sendLogin(
  request: StaffLoginRequest,
  { timeoutMs = TRY_TIMEOUT_MS, signal }: { timeoutMs?: number; signal?: AbortSignal },
): Promise<StaffLoginResult> {
  const attempt = new AbortController();
  const abort = () => attempt.abort();
  const timer = setTimeout(abort, timeoutMs);
  signal?.addEventListener("abort", abort);
  try {
    const response = await apiPost(ApiPath.staffLogin, request, { signal: attempt.signal });
    // Rejects if the connection breaks during the answer, so that the request is sent again. An
    // answer that isn't JSON doesn't reject.
    const answer = parseJson(await response.text());
    return readAnswer(response, answer);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener("abort", abort);
  }
}

function readAnswer({ ok, status }: Response, data: unknown): StaffLoginResult {
  const classified = classifySignInAnswer({ ok, status, data });
  const body = readRecord(isRecord(data) && "data" in data ? data.data : data);
  if (classified.is === "taken") return { reached: true, status, body };
  // An answer with a server error may still say that the password is wrong.
  if (classified.is === "silent") {
    return body.credentialOk === false ? { reached: true, status, body } : NO_ANSWER;
  }
  const { code: error, message } = classified;
  // A refusal may come with the status of a success. Then 401 replaces it.
  return { reached: true, status: ok ? 401 : status, body: { ...body, error, message } };
}

/**
 * What the backend's answer to a sign-in means.
 * - `session`: the user is signed in, once the staff PIN is right.
 * - `credential`: the password is right; the session comes with a second request after the PIN.
 * - `rejected`: the backend refused the user, usually because the name or the password is wrong.
 * - `conflict`: another user holds the terminal.
 * - `terminalPin`: the terminal's own PIN is missing, wrong or locked.
 * - `none`: anything else, for example no answer.
 */
export type LoginOutcome =
  "session" | "credential" | "rejected" | "conflict" | "terminalPin" | "none";

export function readLoginOutcome(result: StaffLoginResult): LoginOutcome {
  if (!result.reached) return "none";
  if (hasSessionMaterial(result)) return "session";
  if (isCredentialOnly(result)) return "credential";
  if (isExplicitReject(result)) return "rejected";
  if (result.status === 409) return "conflict";
  return isAboutTerminalPin(result) ? "terminalPin" : "none";
}

/** Whether the user must first choose a terminal, because the device isn't bound to one. */
export function mustPickTerminal(result: StaffLoginResult): boolean {
  return isSuccess(result) && result.body.stage === "pick-terminal";
}

export function hasSessionMaterial(result: StaffLoginResult): boolean {
  return isSuccess(result) && !mustPickTerminal(result) && userIdOf(result.body) !== "";
}

export function isCredentialOnly(result: StaffLoginResult): boolean {
  const { credentialOk, requiresPin } = result.body;
  return (
    isSuccess(result) &&
    !hasSessionMaterial(result) &&
    (credentialOk === true || requiresPin === true)
  );
}

export function isExplicitReject({ reached, status, body }: StaffLoginResult): boolean {
  if (!reached || status === 409) return false;
  return [401, 403, 422, 423].includes(status)
    ? !TERMINAL_PIN_CODES.includes(readText(body.error))
    : body.credentialOk === false;
}

/** Reads the error code and the message of an answer. */
export function loginErrorOf({ body }: StaffLoginResult): { error: string; message: string } {
  return { error: readText(body.error), message: readText(body.message) };
}

/** The error codes about the terminal's PIN. Codes about the user's PIN aren't among them. */
const TERMINAL_PIN_CODES = ["PIN_REQUIRED", "PIN_INVALID", "PIN_LOCKED"];

function isAboutTerminalPin({ status, body }: StaffLoginResult): boolean {
  return (status === 401 || status === 423) && TERMINAL_PIN_CODES.includes(readText(body.error));
}

function isSuccess({ reached, status }: StaffLoginResult): boolean {
  return reached && status >= 200 && status < 300;
}
