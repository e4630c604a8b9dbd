import type { Unsubscribe } from "../../base/listeners";

type Task = () => Promise<unknown>;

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
  let hasFailed: boolean;
  do {
    isAskedAgain = false;
    const results = await Promise.allSettled([...tasks].map((task) => task()));
    hasFailed = results.some(({ status }) => status === "rejected");
  } while (hasFailed && isAskedAgain);
  isRunning = false;
}

/** Without a session nothing more is caught up on. */
export function endCatchUp(): void {
  isAskedAgain = false;
}
