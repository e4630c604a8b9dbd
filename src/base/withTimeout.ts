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

/**
 * As `withTimeout`, for a request that heeds the signal: it ends with the waiting. A device has a handful of
 * connections, and one that nobody waits for any more would keep everything else from leaving.
 */
export async function requestWithTimeout<T>(
  request: (signal: AbortSignal) => Promise<T>,
  timeoutMs?: number,
): Promise<T> {
  const waiting = new AbortController();
  try {
    return await withTimeout(request(waiting.signal), timeoutMs);
  } finally {
    waiting.abort();
  }
}
