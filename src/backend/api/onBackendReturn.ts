import type { Unsubscribe } from "../../base/listeners";
import { onBackendReachable } from "./backendReach";

const DELAY_MS = 1000;

/**
 * The shortest time between two calls of `callback`. Without it, a request that always fails would
 * make the device send requests all the time.
 */
const MIN_INTERVAL_MS = 30_000;

/**
 * Calls `callback` one second after the backend can be reached again, but at most every 30 seconds.
 * If the backend can be reached already, the first call follows in one second. Returns a function
 * that ends this.
 */
export function onBackendReturn(callback: () => void): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let pausedUntil = 0;
  const unsubscribe = onBackendReachable(() => {
    timer ??= setTimeout(
      () => {
        timer = undefined;
        pausedUntil = Date.now() + MIN_INTERVAL_MS;
        callback();
      },
      Math.max(DELAY_MS, pausedUntil - Date.now()),
    );
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}
