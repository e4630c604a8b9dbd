import { ignoreFailure } from "../../base/failures";
import { createListeners } from "../../base/listeners";
import { requestWithTimeout } from "../../base/withTimeout";
import { keepGrantFresh } from "../../session/grants";
import { endWhenFree } from "../../session/heldSession";
import { getSessionToken, getSignInMark, logout } from "../../session/session";
import { errorCodeOf, isAboutPin, isOwnAnswer } from "./answers";
import { getApiMode } from "./apiMode";
import { dummyResponse } from "./dummyResponse";
import { heed } from "./reach";
import { refreshTokens } from "./tokenRefresh";
import {
  apiDelete,
  apiGet,
  apiPatch,
  apiPost,
  apiPut,
  type QueryParams,
  type VerbOptions,
} from "./verbs";

export type ApiRequestOptions = VerbOptions & {
  /** POST when absent. */
  method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  body?: unknown;
  /** The query of a GET. */
  params?: QueryParams;
  /** What is asked for may not exist, and a bare `null` says so. Elsewhere that is no answer. */
  mayBeNull?: boolean;
};

export type ApiResult = {
  ok: boolean;
  /** The HTTP status; 0 when nothing was sent. */
  status: number;
  data: unknown;
  /** The backend didn't answer: whoever needs its word treats this as no answer at all. */
  fromDummy: boolean;
};

/** The backend no longer knows the session, and new tokens couldn't be had. */
type UnauthorizedNotice = { path: string; status: number; errorCode: string };

let onUnauthorized: (notice: UnauthorizedNotice) => void = logout;

export function setUnauthorizedHandler(handler: (notice: UnauthorizedNotice) => void): void {
  onUnauthorized = handler;
}

/**
 * Asks the backend. It never rejects: a lost network comes back as a result like any other. An
 * expired access token is renewed once, and the request repeated as it was.
 */
export async function apiFetch(path: string, options: ApiRequestOptions = {}): Promise<ApiResult> {
  const mode = getApiMode();
  if (mode === "local" || path === "")
    return { ok: false, status: 0, data: null, fromDummy: false };
  if (mode === "real") {
    const answer = await ask(path, options).catch(() => null);
    if (answer) return answer;
  }
  return madeUpAnswer(path);
}

function madeUpAnswer(path: string): ApiResult {
  const { found, body } = dummyResponse(path);
  return { ok: found, status: found ? 200 : 404, data: body, fromDummy: true };
}

/** Long enough for a slow line, and as long as anybody looks at a screen that doesn't move. */
const PATIENCE_MS = 15_000;

export type TimedRequestOptions = Omit<ApiRequestOptions, "signal"> & { patienceMs?: number };

/** As `apiFetch`, but a request that isn't answered in time ends, and counts as a lost network. */
export function apiFetchInTime(
  path: string,
  { patienceMs = PATIENCE_MS, ...options }: TimedRequestOptions = {},
): Promise<ApiResult> {
  return requestWithTimeout((signal) => apiFetch(path, { ...options, signal }), patienceMs).catch(
    () => madeUpAnswer(path),
  );
}

async function ask(path: string, options: ApiRequestOptions): Promise<ApiResult> {
  return askInSession(path, () => send(path, options));
}

type Judged = Pick<ApiResult, "status" | "data">;

const userAnswers = createListeners();

/** Called whenever the backend has done what the signed-in user asked for. */
export const onUserAnswered = userAnswers.subscribe;

/**
 * Sends a request in the name of the session, and judges what its answer says of that. An expired access
 * token is renewed once, and the request repeated; a session that the backend no longer knows ends here.
 * Rejects when nobody can tell.
 */
export async function askInSession<Answer extends Judged>(
  path: string,
  request: () => Promise<Answer>,
): Promise<Answer> {
  const signIn = getSignInMark();
  const answer = await askWithValidToken(path, request);
  const isDone = answer.status >= 200 && answer.status < 300;
  if (isDone && getSessionToken() !== "" && signIn === getSignInMark()) {
    keepGrantFresh();
    userAnswers.notify();
  }
  return answer;
}

async function askWithValidToken<Answer extends Judged>(
  path: string,
  request: () => Promise<Answer>,
): Promise<Answer> {
  const signIn = getSignInMark();
  // An answer to somebody who has left must not touch the session of whoever came after.
  const isOver = () => signIn !== getSignInMark();

  let token = getSessionToken();
  let result = await heed(request());
  if (signIn === null || !hasLostSession(result) || isOver()) return result;
  const renewal = await refreshTokens();
  if (isOver()) return result;
  if (renewal === "renewed") {
    token = getSessionToken();
    result = await heed(request());
    if (!hasLostSession(result) || isOver()) return result;
  }
  // Only a refusal of the token that is still in use ends the session.
  if (renewal === "silent" || token !== getSessionToken()) throw new Error("No valid token now.");
  const { status, data } = result;
  endLostSession({ path, status, errorCode: errorCodeOf(data) });
  return result;
}

/** The backend doesn't know the session any more, and its token can't be renewed. */
export function endLostSession(notice: UnauthorizedNotice): void {
  const signIn = getSignInMark();
  endWhenFree(() => {
    if (signIn === getSignInMark())
      ignoreFailure("end a refused session", () => onUnauthorized(notice));
  });
}

/** A wrong PIN is answered with 401 too, but is the caller's business. */
export function hasLostSession({ status, data }: Pick<ApiResult, "status" | "data">): boolean {
  return status === 401 && !isAboutPin(errorCodeOf(data));
}

async function send(path: string, options: ApiRequestOptions): Promise<ApiResult> {
  const response = await sendVerb(path, options);
  const data: unknown = response.status === 204 ? {} : await response.json();
  const isList = options.method === "GET" && Array.isArray(data);
  const isNothing = options.mayBeNull === true && data === null;
  if (response.ok && !isOwnAnswer(data) && !isList && !isNothing)
    throw new Error("Not the backend's answer.");
  return { ok: response.ok, status: response.status, data, fromDummy: false };
}

function sendVerb(path: string, options: ApiRequestOptions): Promise<Response> {
  const { method, body = {}, params, ...verbOptions } = options;
  switch (method) {
    case "GET":
      return apiGet(path, params, verbOptions);
    case "DELETE":
      return apiDelete(path, verbOptions);
    case "PUT":
      return apiPut(path, body, verbOptions);
    case "PATCH":
      return apiPatch(path, body, verbOptions);
    default:
      return apiPost(path, body, verbOptions);
  }
}
