let ready = false;
let finish = () => {};
const finished = new Promise<void>((resolve) => {
  finish = resolve;
});

/**
 * Whether the built-in data have been written since the app started. Before that, users may be
 * missing.
 */
export function isSeedReady(): boolean {
  return ready;
}

export function markSeedDone(): void {
  ready = true;
  finish();
}

/**
 * Waits until the built-in data have been written. Resolves to false if that takes longer than the
 * timeout.
 */
export function whenSeedReady(timeoutMs = 8000): Promise<boolean> {
  if (ready) return Promise.resolve(true);
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(false), Math.max(0, timeoutMs));
    void finished.then(() => {
      clearTimeout(timer);
      resolve(true);
    });
  });
}
