export const IMMEDIATE_TIMEOUT_MS = 8000;

/**
 * Gives up waiting after the time-out (at least a second) with the error "timeout". The task itself
 * runs on; its late result is ignored.
 */
export function withTimeout<T>(task: Promise<T>, timeoutMs = IMMEDIATE_TIMEOUT_MS): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(
      () => reject(new Error("timeout")),
      Math.max(1000, Math.trunc(timeoutMs)),
    );
    task.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
