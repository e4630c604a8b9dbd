import { isDone, isOwnAnswer, readRefusal, unwrap } from "./answers";
import {
  type ApiResult,
  apiFetchInTime,
  hasLostSession,
  type TimedRequestOptions,
} from "./apiFetch";
import { getApiMode } from "./apiMode";
import { isTroubled } from "./reach";

/** What the answer to a request means. `body`: the response body as it was received. */
export type Verdict =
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
export function judge(answer: ApiResult): Verdict {
  const { status, data: body, fromDummy } = answer;
  if (fromDummy || status === 0) return { is: "silent", status: 0 };
  return hasLostSession(answer) ? { is: "silent", status, body } : judgeWords(answer);
}

/**
 * Like `judge`, for requests that don't go through `apiFetch`, such as a sign-in. A 401 is a
 * refusal here, not an expired session. An answer that isn't the backend's own, such as that of a
 * proxy, counts as none.
 */
export function judgeOutsider(answer: Omit<ApiResult, "fromDummy">): Verdict {
  const { ok, status, data: body } = answer;
  const isForeign = ok && status !== 204 && !isOwnAnswer(body);
  return isForeign ? { is: "silent", status, body } : judgeWords(answer);
}

function judgeWords({ ok, status, data: body }: Omit<ApiResult, "fromDummy">): Verdict {
  if (status === 0 || isTroubled(status)) return { is: "silent", status, body };
  if (isDone(ok, body)) return { is: "taken", status, data: unwrap(body).data, body };
  if (!isOwnAnswer(body) && status !== 401) return { is: "silent", status, body };
  // Some refusals have a success status. It is replaced, so that no caller takes the refusal for a
  // success.
  return { is: "refused", status: ok ? 400 : status, body, ...readRefusal(body) };
}

/**
 * Sends a request to the merchant's backend and sorts its answer. Waits 15 seconds at most, unless
 * `patienceMs` is given. Never rejects.
 */
export async function askMerchant(path: string, options?: TimedRequestOptions): Promise<Verdict> {
  return judge(await apiFetchInTime(path, options));
}

/**
 * Like `askMerchant`, but an app that was built to work with examples treats them as the backend's
 * answers.
 */
export async function askMerchantOrExamples(
  path: string,
  options?: TimedRequestOptions,
): Promise<Verdict> {
  const answer = await apiFetchInTime(path, options);
  return judge(getApiMode() === "dummy" ? { ...answer, fromDummy: false } : answer);
}
