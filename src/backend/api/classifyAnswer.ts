import { hasSucceeded, isBackendAnswer, readRefusal, unwrap } from "./answers";
import {
  type ApiResult,
  apiFetchWithTimeout,
  isSessionRefused,
  type TimedRequestOptions,
} from "./apiFetch";
import { getApiMode } from "./apiMode";
import { isTemporaryFailure } from "./backendReach";

/** What the answer to a request means. `body`: the response body as it was received. */
export type ClassifiedAnswer =
  /**
   * The backend did what was requested. `data`: the requested data, without the envelope around
   * them.
   */
  | { is: "taken"; status: number; data: unknown; body: unknown }
  /** The backend refused the request. `status` is never that of a success. */
  | ({ is: "refused"; status: number; body: unknown } & ReturnType<typeof readRefusal>)
  /**
   * There is no usable answer: nothing was sent, the network or the server failed, the session has
   * expired, or something else, such as a proxy, answered. The backend may have received the
   * request all the same. `status` is 0 without an answer.
   */
  | { is: "silent"; status: number; body?: unknown };

/** Sorts an answer: the backend accepted or refused the request, or there is no usable answer. */
export function classifyAnswer(answer: ApiResult): ClassifiedAnswer {
  const { status, data: body, fromDummy } = answer;
  if (fromDummy || status === 0) return { is: "silent", status: 0 };
  return isSessionRefused(answer) ? { is: "silent", status, body } : classifyBody(answer);
}

/**
 * Like `classifyAnswer`, for requests that don't go through `apiFetch`, such as a sign-in. A 401 is
 * a refusal here, not an expired session. A success status without a JSON object, for example from
 * a proxy, counts as no answer.
 */
export function classifySignInAnswer(answer: Omit<ApiResult, "fromDummy">): ClassifiedAnswer {
  const { ok, status, data: body } = answer;
  const isForeign = ok && status !== 204 && !isBackendAnswer(body);
  return isForeign ? { is: "silent", status, body } : classifyBody(answer);
}

function classifyBody({ ok, status, data: body }: Omit<ApiResult, "fromDummy">): ClassifiedAnswer {
  if (status === 0 || isTemporaryFailure(status)) return { is: "silent", status, body };
  if (hasSucceeded(ok, body)) return { is: "taken", status, data: unwrap(body).data, body };
  if (!isBackendAnswer(body) && status !== 401) return { is: "silent", status, body };
  // Some refusals have a success status. It is replaced, so that no caller takes the refusal for a
  // success.
  return { is: "refused", status: ok ? 400 : status, body, ...readRefusal(body) };
}

/**
 * Sends a request to the merchant's backend and sorts its answer. Waits 15 seconds at most, unless
 * `patienceMs` is given. Never rejects.
 */
export async function requestFromBackend(
  path: string,
  options?: TimedRequestOptions,
): Promise<ClassifiedAnswer> {
  return classifyAnswer(await apiFetchWithTimeout(path, options));
}

/**
 * Like `requestFromBackend`, but an app that was built to work with examples treats them as the
 * backend's answers.
 */
export async function requestFromBackendOrExamples(
  path: string,
  options?: TimedRequestOptions,
): Promise<ClassifiedAnswer> {
  const answer = await apiFetchWithTimeout(path, options);
  return classifyAnswer(getApiMode() === "dummy" ? { ...answer, fromDummy: false } : answer);
}
