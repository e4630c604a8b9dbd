import { callListener, createListeners, type Unsubscribe } from "../../base/listeners";

let isReachable = false;

/**
 * Whether the backend can be reached: it has answered, and no request with `trackReachability` has
 * failed since. Pulls and sign-ins are sent without it.
 */
export const isBackendReachable = () => isReachable;

let answerCount = 0;

/** How many answers and live messages from the backend were counted since the app started. */
export const getAnswerCount = () => answerCount;

/**
 * Counts an answer. The count shows whether the backend has answered anything since a request
 * failed. If the answer also shows that the backend can be reached, call `markBackendReachable`
 * instead, which does both.
 */
export function countAnswer(): void {
  answerCount += 1;
}

const reachableListeners = createListeners();

/**
 * Calls the listener when the backend can be reached: with its first answer, and with the first one
 * after each failure. If the backend can be reached already, calls the listener immediately.
 */
export function onBackendReachable(listener: () => void): Unsubscribe {
  if (isReachable) callListener(listener);
  return reachableListeners.subscribe(listener);
}

/** Counts an answer or live message, and records that the backend can be reached. */
export function markBackendReachable(): void {
  countAnswer();
  if (isReachable) return;
  isReachable = true;
  reachableListeners.notify();
}

/**
 * Waits for a request and records from its result whether the backend can be reached. A temporary
 * failure, such as a server error, counts as unreachable.
 */
export async function trackReachability<Answer extends { status: number }>(
  request: Promise<Answer>,
): Promise<Answer> {
  try {
    const answer = await request;
    if (isTemporaryFailure(answer.status)) isReachable = false;
    else markBackendReachable();
    return answer;
  } catch (error) {
    isReachable = false;
    throw error;
  }
}

/**
 * Whether the status is that of a temporary failure: the server is overloaded or has an error, and
 * the same request may work later.
 */
export const isTemporaryFailure = (status: number) => [408, 429].includes(status) || status >= 500;
