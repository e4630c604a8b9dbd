/** Whether this start has made sure of the device's first data. Until then, users may be missing. */

let ready = false;
let finish = () => {};
const finished = new Promise<void>((resolve) => {
  finish = resolve;
});

export function isSeedReady(): boolean {
  return ready;
}

export function markSeedDone(): void {
  ready = true;
  finish();
}

/** false: the time-out came first. */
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
