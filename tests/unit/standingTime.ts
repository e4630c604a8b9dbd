/**
 * The app's timers and its clock stand still until the test moves them, while real requests go on.
 * They have to be real again before the backend is closed.
 */
export function stopTime(): void {
  jest.useFakeTimers({ doNotFake: ["nextTick", "queueMicrotask", "setImmediate", "performance"] });
}

/** Waits for what real requests bring about. */
export async function until(holds: () => boolean): Promise<void> {
  const end = performance.now() + 3000;
  while (!holds()) {
    if (performance.now() > end) throw new Error(`It never came to ${holds}.`);
    await new Promise(setImmediate);
  }
}

/** Long enough for a request on this machine, to see that none comes. */
export async function settle(): Promise<void> {
  const end = performance.now() + 50;
  await until(() => performance.now() > end);
}
