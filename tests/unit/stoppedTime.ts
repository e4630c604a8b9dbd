/**
 * Stops the app's timers and clock until the test moves them. Real requests go on. Call
 * `jest.useRealTimers` before the backend is closed.
 */
export function stopTime(): void {
  jest.useFakeTimers({ doNotFake: ["nextTick", "queueMicrotask", "setImmediate", "performance"] });
}

/** Waits until `holds` returns true, for example because of a request. Throws after 3 seconds. */
export async function waitUntil(holds: () => boolean): Promise<void> {
  if (!(await waitAtMost(holds, 3000))) throw new Error(`It never came to ${holds}.`);
}

/** Waits as long as a request takes on this machine, to check that none is sent. */
export async function allowTimeForRequests(): Promise<void> {
  await waitAtMost(() => false, 50);
}

/**
 * Waits for `holds` to return true, but no longer than `withinMs`. Returns whether it did. Time in
 * which a busy machine has stopped the process doesn't count.
 */
async function waitAtMost(holds: () => boolean, withinMs: number): Promise<boolean> {
  for (let leftMs = withinMs; !holds(); ) {
    if (leftMs <= 0) return false;
    const begun = performance.now();
    await new Promise(setImmediate);
    leftMs -= Math.min(performance.now() - begun, 1);
  }
  return true;
}
