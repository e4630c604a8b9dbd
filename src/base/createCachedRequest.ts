/**
 * Returns a function that calls `sendRequest`, but at most once in `reuseMs`. Calls in between get
 * the same answer, or the same error.
 */
export function createCachedRequest<Answer>(sendRequest: () => Promise<Answer>, reuseMs: number) {
  let lastRequest: { at: number; answer: Promise<Answer> } | undefined;
  return (): Promise<Answer> => {
    if (!lastRequest || Math.abs(Date.now() - lastRequest.at) > reuseMs) {
      lastRequest = { at: Date.now(), answer: sendRequest() };
    }
    return lastRequest.answer;
  };
}
