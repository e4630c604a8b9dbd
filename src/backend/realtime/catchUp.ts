import type { Unsubscribe } from "../../base/listeners";
import { withTimeout } from "../../base/withTimeout";

type Task = () => Promise<unknown>;

/** A task that takes longer counts as failed: one that never ends would prevent every later catch-up. */
const LONGEST_MS = 300_000;

const tasks = new Set<Task>();
let isRunning = false;
let isAskedAgain = false;

/**
 * For what the device has to make up for when a channel has come back. A task that has failed
 * rejects.
 */
export function onReconnected(task: Task): Unsubscribe {
  const own: Task = async () => task();
  tasks.add(own);
  return () => {
    tasks.delete(own);
  };
}

/**
 * Both channels come back after every outage, but two catch-ups side by side would do everything
 * twice. So a second one joins the first, and follows only when that has failed: the network may have
 * been lost again in between.
 */
export async function catchUp(): Promise<void> {
  isAskedAgain = isRunning;
  if (isRunning) return;
  isRunning = true;
  try {
    let hasFailed: boolean;
    do {
      isAskedAgain = false;
      const successes = await Promise.all([...tasks].map(succeeds));
      hasFailed = successes.includes(false);
    } while (hasFailed && isAskedAgain);
  } finally {
    isRunning = false;
  }
}

const succeeds = (task: Task): Promise<boolean> =>
  withTimeout(task(), LONGEST_MS).then(
    () => true,
    () => false,
  );

/** Without a session nothing more is caught up on. */
export function endCatchUp(): void {
  isAskedAgain = false;
}
