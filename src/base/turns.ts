const turns = new Map<string, Promise<unknown>>();

/** Runs the tasks with the same key one after another, in the sequence of the calls. */
export async function runInOrder<T>(key: string, task: () => Promise<T>): Promise<T> {
  const turn = (turns.get(key) ?? Promise.resolve()).then(task);
  const settled = turn.catch(() => null);
  turns.set(key, settled);
  try {
    return await turn;
  } finally {
    if (turns.get(key) === settled) turns.delete(key);
  }
}
