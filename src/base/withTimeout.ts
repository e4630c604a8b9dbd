export const IMMEDIATE_TIMEOUT_MS = 8000;

/**
 * Rejects with the error "timeout" if a task takes longer than the timeout, which is at least a
 * second. The task itself isn't stopped; its late result is ignored.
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

/**
 * Sends a request and aborts it after the timeout, with the error "timeout". A device has only a
 * few connections, and an abandoned request would block one of them. `request` must also read the
 * body of the answer: later, that isn't possible.
 */
export async function requestWithTimeout<T>(
  request: (signal: AbortSignal) => Promise<T>,
  timeoutMs?: number,
): Promise<T> {
  const controller = new AbortController();
  try {
    return await withTimeout(request(controller.signal), timeoutMs);
  } finally {
    controller.abort();
  }
}
