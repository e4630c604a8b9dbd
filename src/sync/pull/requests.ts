import { countAnswer } from "../../backend/api/backendReach";
import { apiGet, type QueryParams } from "../../backend/api/httpRequests";
import { withTimeout } from "../../base/withTimeout";
import type { BoundTerminal } from "../../session/binding";
import { onSessionEnd } from "../../session/listeners";
import { isLoggedIn } from "../../session/session";

const REQUEST_TIMEOUT_MS = 30_000;

type PullRequest = {
  path: string;
  params: QueryParams;
  /**
   * The terminal for which the whole pull is made, even if the device is bound to another terminal
   * meanwhile.
   */
  terminal: BoundTerminal;
  /** Makes the error for an HTTP status. */
  refusal: (status: number) => Error;
};

export type RequestStartTime = {
  /**
   * When the request was sent; by the backend's clock if that shows an earlier time. The next pull
   * fetches what has changed since this time, and so also what was changed while the backend
   * answered.
   */
  askedAt: string;
  /** When the request was sent, by the device's own clock. */
  begunAt: string;
};

/**
 * Sends one request of a pull and returns the parsed answer. Rejects if the backend refuses it, if
 * there is no answer for 30 seconds, or if the session ends.
 */
export async function fetchForPull({
  path,
  params,
  terminal,
  refusal,
}: PullRequest): Promise<RequestStartTime & { body: unknown }> {
  // A signed-out device sends no request, because the backend would refuse it.
  const createError = (status: number) => Object.assign(refusal(status), { status });
  if (!isLoggedIn()) throw createError(401);
  const request = new AbortController();
  const stop = onSessionEnd(() => request.abort());
  const startedAt = Date.now();
  const begin = performance.now();
  const fetchAnswer = async () => {
    const response = await apiGet(path, params, { terminal, signal: request.signal });
    const waitedMs = performance.now() - begin;
    const askedAt = timeOfRequest(startedAt, waitedMs, response.headers.get("Date"));
    if (!response.ok) throw createError(response.status);
    const body: unknown = await response.json();
    countAnswer();
    return { body, askedAt, begunAt: new Date(startedAt).toISOString() };
  };
  try {
    return await withTimeout(fetchAnswer(), REQUEST_TIMEOUT_MS);
  } finally {
    stop();
    request.abort();
  }
}

/**
 * When the request was sent: by the device's clock, or by the backend's if that shows an earlier
 * time. With a later time, the next pull would miss changes for good. `waitedMs`: how long the
 * answer took. The difference between two times of the device's clock would be wrong if the clock
 * was corrected meanwhile.
 */
function timeOfRequest(startedAt: number, waitedMs: number, date: string | null): string {
  const backendTime = Date.parse(date ?? "") - waitedMs;
  // Without a readable `date`, `backendTime` is NaN.
  return new Date(Math.min(startedAt, backendTime || startedAt)).toISOString();
}
