import { onBackendHeard } from "../../backend/api/reach";
import type { Unsubscribe } from "../../base/listeners";

const SOON_MS = 1000;

/** A single request that fails each time must not keep the device pushing. */
const REST_MS = 30_000;

/** Calls back a second after the first sign of a backend that was not to be reached. */
export function pushOnReturn(push: () => void): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let restUntil = 0;
  const unsubscribe = onBackendHeard(() => {
    timer ??= setTimeout(
      () => {
        timer = undefined;
        restUntil = Date.now() + REST_MS;
        push();
      },
      Math.max(SOON_MS, restUntil - Date.now()),
    );
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}
