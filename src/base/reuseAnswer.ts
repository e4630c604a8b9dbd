/**
 * Returns a function that calls `ask` and reuses the answer for `reuseMs`. Calls during the request
 * share its answer.
 */
export function reuseAnswer<Answer>(ask: () => Promise<Answer>, reuseMs: number) {
  let asked: { at: number; answer: Promise<Answer> } | undefined;
  return (): Promise<Answer> => {
    if (!asked || Math.abs(Date.now() - asked.at) > reuseMs) {
      asked = { at: Date.now(), answer: ask() };
    }
    return asked.answer;
  };
}
