import type { Unsubscribe } from "../../base/listeners";
import { withTimeout } from "../../base/withTimeout";

type Task = () => Promise<unknown>;

/**
 * A task that takes longer counts as failed. Otherwise a task that never ends would keep all tasks
 * from being run again.
 */
const TASK_TIMEOUT_MS = 300_000;

const tasks = new Set<Task>();
let isRunning = false;
let isRepeatRequested = false;

/**
 * Runs the task when the live channels have reconnected, to fetch what the device has missed. The
 * task must reject if it fails. Returns a function that ends this.
 */
export function runOnReconnect(task: Task): Unsubscribe {
  const own: Task = async () => task();
  tasks.add(own);
  return () => {
    tasks.delete(own);
  };
}

/**
 * Runs all tasks that `runOnReconnect` has registered. Both channels call this after an outage. A
 * call while the tasks are running starts nothing at first. But if one of the running tasks fails,
 * all are run again, because the network may have been lost in between.
 */
export async function runReconnectTasks(): Promise<void> {
  isRepeatRequested = isRunning;
  if (isRunning) return;
  isRunning = true;
  try {
    let hasFailed: boolean;
    do {
      isRepeatRequested = false;
      const successes = await Promise.all([...tasks].map(succeeds));
      hasFailed = successes.includes(false);
    } while (hasFailed && isRepeatRequested);
  } finally {
    isRunning = false;
  }
}

const succeeds = (task: Task): Promise<boolean> =>
  withTimeout(task(), TASK_TIMEOUT_MS).then(
    () => true,
    () => false,
  );

/** Keeps failed tasks from being repeated. Call it when the session ends. */
export function cancelReconnectTaskRetry(): void {
  isRepeatRequested = false;
}
