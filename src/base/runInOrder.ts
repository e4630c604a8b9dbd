const lastTasks = new Map<string, Promise<unknown>>();

/** Runs the tasks with the same key one after another, in the sequence of the calls. */
export async function runInOrder<T>(key: string, task: () => Promise<T>): Promise<T> {
  const result = (lastTasks.get(key) ?? Promise.resolve()).then(task);
  const settled = result.catch(() => null);
  lastTasks.set(key, settled);
  try {
    return await result;
  } finally {
    if (lastTasks.get(key) === settled) lastTasks.delete(key);
  }
}
