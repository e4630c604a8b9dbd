import { logIfItFails } from "../../base/failures";
import { createListeners } from "../../base/listeners";
import { requestWithTimeout } from "../../base/withTimeout";
import { renewGrantDaily } from "../../session/grants";
import { getSessionToken, getSignInId, logout } from "../../session/session";
import { endSessionWhenReleased } from "../../session/sessionHold";
import { errorCodeOf, isBackendAnswer, isPinErrorCode } from "./answers";
import { getApiMode } from "./apiMode";
import { trackReachability } from "./backendReach";
import { dummyResponse } from "./dummyResponse";
import {
  apiDelete,
  apiGet,
  apiPatch,
  apiPost,
  apiPut,
  type QueryParams,
  type VerbOptions,
} from "./httpRequests";
import { refreshTokens } from "./tokenRefresh";

export type ApiRequestOptions = VerbOptions & {
  /** The default is POST. */
  method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  body?: unknown;
  /** The query parameters of a GET request. */
  params?: QueryParams;
  /**
   * Accepts `null` as the response body, because what is requested may not exist. Otherwise `null`
   * counts as no answer.
   */
  mayBeNull?: boolean;
};

export type ApiResult = {
  ok: boolean;
  /**
   * The HTTP status; 0 if nothing was sent, for instance because the app has no server. With
   * `fromDummy`, that of the built-in example, or 404 if there is no example.
   */
  status: number;
  data: unknown;
  /**
   * True if `data` isn't the backend's answer, but usually a built-in example. `ok` can be true all
   * the same, so a caller that needs the backend's own answer must treat this as a failure. On a
   * device without a server, both `fromDummy` and `ok` are false.
   */
  fromDummy: boolean;
};

/**
 * The request that ends the session: the backend didn't accept its token, and renewing the token
 * didn't help.
 */
type UnauthorizedNotice = { path: string; status: number; errorCode: string };

let onUnauthorized: (notice: UnauthorizedNotice) => void = logout;

/**
 * Sets what is called when the backend no longer accepts the session. By default the user is signed
 * out.
 */
export function setUnauthorizedHandler(handler: (notice: UnauthorizedNotice) => void): void {
  onUnauthorized = handler;
}

/**
 * Sends a request to the backend. If the access token has expired, renews it once and repeats the
 * request. If the backend no longer accepts the session, ends it. Never rejects. Without a usable
 * answer, the result is a built-in example, or a 404 if there is no example (`fromDummy`). On a
 * device without a server, nothing is sent and the `status` is 0.
 */
export async function apiFetch(path: string, options: ApiRequestOptions = {}): Promise<ApiResult> {
  const mode = getApiMode();
  if (mode === "local" || path === "")
    return { ok: false, status: 0, data: null, fromDummy: false };
  if (mode === "real") {
    const answer = await sendApiRequest(path, options).catch(() => null);
    if (answer) return answer;
  }
  return getExampleAnswer(path);
}

function getExampleAnswer(path: string): ApiResult {
  const { found, body } = dummyResponse(path);
  return { ok: found, status: found ? 200 : 404, data: body, fromDummy: true };
}

/**
 * How long a request may take: enough for a slow connection, but no longer than a user waits at a
 * screen.
 */
const DEFAULT_TIMEOUT_MS = 15_000;

export type TimedRequestOptions = Omit<ApiRequestOptions, "signal"> & { patienceMs?: number };

/**
 * Like `apiFetch`, but cancels the request if there is no answer within `patienceMs`. The result is
 * then the same as without a network.
 */
export function apiFetchWithTimeout(
  path: string,
  { patienceMs = DEFAULT_TIMEOUT_MS, ...options }: TimedRequestOptions = {},
): Promise<ApiResult> {
  return requestWithTimeout((signal) => apiFetch(path, { ...options, signal }), patienceMs).catch(
    () => getExampleAnswer(path),
  );
}

async function sendApiRequest(path: string, options: ApiRequestOptions): Promise<ApiResult> {
  return sendWithSession(path, () => sendOnce(path, options));
}

type AnswerStatus = Pick<ApiResult, "status" | "data">;

const requestDoneListeners = createListeners();

/**
 * Calls the listener when the backend has answered a request of the signed-in user with a success
 * status. Only requests through `sendWithSession` count, such as those of `apiFetch`. Pulls don't.
 */
export const onUserRequestDone = requestDoneListeners.subscribe;

/**
 * Sends a request that uses the session's token. If the token has expired, renews it once and
 * repeats the request. If the backend doesn't accept the session any more, ends the session.
 * Rejects if there is no answer, or if the token can't be renewed right now.
 */
export async function sendWithSession<Answer extends AnswerStatus>(
  path: string,
  request: () => Promise<Answer>,
): Promise<Answer> {
  const signIn = getSignInId();
  const answer = await sendWithValidToken(path, request);
  const isDone = answer.status >= 200 && answer.status < 300;
  if (isDone && getSessionToken() !== "" && signIn === getSignInId()) {
    renewGrantDaily();
    requestDoneListeners.notify();
  }
  return answer;
}

async function sendWithValidToken<Answer extends AnswerStatus>(
  path: string,
  request: () => Promise<Answer>,
): Promise<Answer> {
  const signIn = getSignInId();
  // If somebody else has signed in meanwhile, this answer must not affect the new session.
  const hasSignInChanged = () => signIn !== getSignInId();

  let token = getSessionToken();
  let result = await trackReachability(request());
  if (signIn === null || !isSessionRefused(result) || hasSignInChanged()) return result;
  const renewal = await refreshTokens();
  if (hasSignInChanged()) return result;
  if (renewal === "renewed") {
    token = getSessionToken();
    result = await trackReachability(request());
    if (!isSessionRefused(result) || hasSignInChanged()) return result;
  }
  // The session ends only if the refused token is still the current one.
  if (renewal === "silent" || token !== getSessionToken()) throw new Error("No valid token now.");
  const { status, data } = result;
  endSessionAfterRefusal({ path, status, errorCode: errorCodeOf(data) });
  return result;
}

/**
 * Ends the session, because the backend no longer accepts it. If a screen holds the session
 * (`holdSession`), this waits until the screen releases it, but not for ever.
 */
export function endSessionAfterRefusal(notice: UnauthorizedNotice): void {
  const signIn = getSignInId();
  endSessionWhenReleased(() => {
    if (signIn === getSignInId())
      logIfItFails("end a refused session", () => onUnauthorized(notice));
  });
}

/**
 * Whether the backend refused the session's token. A wrong PIN is answered with 401 too, but
 * doesn't count.
 */
export function isSessionRefused({ status, data }: Pick<ApiResult, "status" | "data">): boolean {
  return status === 401 && !isPinErrorCode(errorCodeOf(data));
}

async function sendOnce(path: string, options: ApiRequestOptions): Promise<ApiResult> {
  const response = await sendByMethod(path, options);
  const data: unknown = response.status === 204 ? {} : await response.json();
  const isList = options.method === "GET" && Array.isArray(data);
  const isAllowedNull = options.mayBeNull === true && data === null;
  if (response.ok && !isBackendAnswer(data) && !isList && !isAllowedNull)
    throw new Error("Not the backend's answer.");
  return { ok: response.ok, status: response.status, data, fromDummy: false };
}

function sendByMethod(path: string, options: ApiRequestOptions): Promise<Response> {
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
