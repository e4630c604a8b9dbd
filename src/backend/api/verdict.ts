import { isDone, readRefusal, unwrap } from "./answers";
import {
  type ApiResult,
  apiFetchInTime,
  hasLostSession,
  type TimedRequestOptions,
} from "./apiFetch";
import { isTroubled } from "./reach";

/** What an answer means. Whoever asks the merchant looks at nothing else. */
export type Verdict =
  /** He has done it, or given what was asked for: without its envelope, and as it came. */
  | { is: "taken"; data: unknown; body: unknown }
  | ({ is: "refused"; status: number; body: unknown } & ReturnType<typeof readRefusal>)
  /**
   * Nobody has judged: nothing was sent, the network or the server failed, the session is over, or somebody else
   * has answered. The request may have arrived all the same. `status` is 0 without an answer.
   */
  | { is: "silent"; status: number };

export function judge(answer: ApiResult): Verdict {
  const { ok, status, data: body, fromDummy } = answer;
  if (fromDummy || status === 0) return { is: "silent", status: 0 };
  if (isTroubled(status) || hasLostSession(answer)) return { is: "silent", status };
  if (isDone(ok, body)) return { is: "taken", data: unwrap(body).data, body };
  // Some refusals come with the status of a success, which must not pass for one further up.
  return { is: "refused", status: ok ? 400 : status, body, ...readRefusal(body) };
}

/** Asks the merchant, for as long as somebody waits. */
export async function askMerchant(path: string, options?: TimedRequestOptions): Promise<Verdict> {
  return judge(await apiFetchInTime(path, options));
}
