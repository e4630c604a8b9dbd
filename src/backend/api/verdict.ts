import { isDone, isOwnAnswer, readRefusal, unwrap } from "./answers";
import {
  type ApiResult,
  apiFetchInTime,
  hasLostSession,
  type TimedRequestOptions,
} from "./apiFetch";
import { getApiMode } from "./apiMode";
import { isTroubled } from "./reach";

/** What an answer means. Whoever asks the merchant looks at nothing else. `body`: the answer as it came. */
export type Verdict =
  /** He has done it, or given what was asked for: without its envelope. */
  | { is: "taken"; status: number; data: unknown; body: unknown }
  /** He has said no, and the status is never that of a success. */
  | ({ is: "refused"; status: number; body: unknown } & ReturnType<typeof readRefusal>)
  /**
   * Nobody has judged: nothing was sent, the network or the server failed, the session is over, or somebody else
   * has answered. The request may have arrived all the same. `status` is 0 without an answer.
   */
  | { is: "silent"; status: number; body?: unknown };

export function judge(answer: ApiResult): Verdict {
  const { status, data: body, fromDummy } = answer;
  if (fromDummy || status === 0) return { is: "silent", status: 0 };
  return hasLostSession(answer) ? { is: "silent", status, body } : judgeWords(answer);
}

/**
 * For what is asked outside the session and past `apiFetch`, such as signing in. A 401 says no to that, and nobody has
 * looked yet who has answered.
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
  // Some refusals come with the status of a success, which must not pass for one further up.
  return { is: "refused", status: ok ? 400 : status, body, ...readRefusal(body) };
}

/** Asks the merchant, for as long as somebody waits. */
export async function askMerchant(path: string, options?: TimedRequestOptions): Promise<Verdict> {
  return judge(await apiFetchInTime(path, options));
}

/** As `askMerchant`, but an app that was built to work on examples takes them for the merchant's word. */
export async function askMerchantOrExamples(
  path: string,
  options?: TimedRequestOptions,
): Promise<Verdict> {
  const answer = await apiFetchInTime(path, options);
  return judge(getApiMode() === "dummy" ? { ...answer, fromDummy: false } : answer);
}
