/**
 * The app's timers and its clock stand still until the test moves them, while real requests go on.
 * They have to be real again before the backend is closed.
 */
export function stopTime(): void {
  jest.useFakeTimers({ doNotFake: ["nextTick", "queueMicrotask", "setImmediate", "performance"] });
}

/** Waits for what real requests bring about. */
export async function until(holds: () => boolean): Promise<void> {
  if (!(await comesAbout(holds, 3000))) throw new Error(`It never came to ${holds}.`);
}

/** Long enough for a request on this machine, to see that none comes. */
export async function settle(): Promise<void> {
  await comesAbout(() => false, 50);
}

/** Moments in which a busy machine lets the process stand still don't count. */
async function comesAbout(holds: () => boolean, withinMs: number): Promise<boolean> {
  for (let leftMs = withinMs; !holds(); ) {
    if (leftMs <= 0) return false;
    const begun = performance.now();
    await new Promise(setImmediate);
    leftMs -= Math.min(performance.now() - begun, 1);
  }
  return true;
}
