/**
 * Returns a function that calls `ask`, but at most once in `reuseMs`. Calls in between get the same
 * answer, or the same error.
 */
export function createCachedRequest<Answer>(ask: () => Promise<Answer>, reuseMs: number) {
  let asked: { at: number; answer: Promise<Answer> } | undefined;
  return (): Promise<Answer> => {
    if (!asked || Math.abs(Date.now() - asked.at) > reuseMs) {
      asked = { at: Date.now(), answer: ask() };
    }
    return asked.answer;
  };
}
