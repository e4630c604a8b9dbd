import type { Unsubscribe } from "../../base/listeners";
import { onBackendHeard } from "./reach";

const SOON_MS = 1000;

/** A single request that fails each time must not keep the device asking. */
const REST_MS = 30_000;

/** Calls back a second after the first sign of a backend that was not to be reached. */
export function onReturn(callback: () => void): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let restUntil = 0;
  const unsubscribe = onBackendHeard(() => {
    timer ??= setTimeout(
      () => {
        timer = undefined;
        restUntil = Date.now() + REST_MS;
        callback();
      },
      Math.max(SOON_MS, restUntil - Date.now()),
    );
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}
