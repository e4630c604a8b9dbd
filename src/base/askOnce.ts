/** Shares an answer among all who ask within that time, also while it is on its way. */
export function askOnce<Answer>(ask: () => Promise<Answer>, reuseMs: number) {
  let asked: { at: number; answer: Promise<Answer> } | undefined;
  return (): Promise<Answer> => {
    if (!asked || Math.abs(Date.now() - asked.at) > reuseMs) {
      asked = { at: Date.now(), answer: ask() };
    }
    return asked.answer;
  };
}
