export const IMMEDIATE_TIMEOUT_MS = 8000;
/** For what nothing else can be done without. */
export const PATIENT_TIMEOUT_MS = 15_000;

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
