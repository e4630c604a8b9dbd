import { noteAnswer } from "../../backend/api/reach";
import { apiGet, type QueryParams } from "../../backend/api/verbs";
import { withTimeout } from "../../base/withTimeout";
import type { BoundTerminal } from "../../session/binding";
import { onSessionEnd } from "../../session/listeners";
import { isLoggedIn } from "../../session/session";

const REQUEST_MS = 30_000;

type Question = {
  path: string;
  params: QueryParams;
  /** In whose name the whole pull asks, even when the device becomes another terminal meanwhile. */
  terminal: BoundTerminal;
  /** What an error status comes to. */
  refusal: (status: number) => Error;
};

export type Times = {
  /** Just before the question, so that a change made while it was answered comes with the next pull. */
  askedAt: string;
  /** The same by the device's own clock: what has changed here since then is newer than the answer. */
  begunAt: string;
};

export async function ask({
  path,
  params,
  terminal,
  refusal,
}: Question): Promise<Times & { body: unknown }> {
  // Whoever the pull was for has signed out, and the backend would refuse it.
  const refuseWith = (status: number) => Object.assign(refusal(status), { status });
  if (!isLoggedIn()) throw refuseWith(401);
  const request = new AbortController();
  const stop = onSessionEnd(() => request.abort());
  const begun = Date.now();
  const answer = async () => {
    const response = await apiGet(path, params, { terminal, signal: request.signal });
    const askedAt = timeOfQuestion(begun, response.headers.get("Date"));
    if (!response.ok) throw refuseWith(response.status);
    const body: unknown = await response.json();
    noteAnswer();
    return { body, askedAt, begunAt: new Date(begun).toISOString() };
  };
  try {
    return await withTimeout(answer(), REQUEST_MS);
  } finally {
    stop();
    request.abort();
  }
}

/**
 * By the backend's clock where the device's runs ahead: the next pull asks for what has changed since, and
 * from a time that the backend hasn't reached yet it would miss changes for good.
 */
function timeOfQuestion(begun: number, date: string | null): string {
  const there = Date.parse(date ?? "") - (Date.now() - begun);
  // The answer tells its time in whole seconds.
  const isAhead = begun > there + 1000;
  return new Date(isAhead ? there : begun).toISOString();
}
