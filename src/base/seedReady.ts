let isReady = false;
let finish = () => {};
const finished = new Promise<void>((resolve) => {
  finish = resolve;
});

/**
 * Whether the app has tried to write the built-in data since it started. Before that, users may be
 * missing.
 */
export function isSeedReady(): boolean {
  return isReady;
}

export function markSeedDone(): void {
  isReady = true;
  finish();
}

/**
 * Waits until the app has tried to write the built-in data. Resolves to false if that takes longer
 * than the timeout.
 */
export function whenSeedReady(timeoutMs = 8000): Promise<boolean> {
  if (isReady) return Promise.resolve(true);
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(false), Math.max(0, timeoutMs));
    void finished.then(() => {
      clearTimeout(timer);
      resolve(true);
    });
  });
}
