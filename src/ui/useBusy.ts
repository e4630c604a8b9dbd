import { useCallback, useRef, useState } from "react";

/**
 * Runs one task at a time. Tasks that are started meanwhile are ignored, so a double tap runs only
 * one. `busy` is true while a task runs. The check uses a ref, because two taps may happen before
 * the screen is rendered again.
 */
export function useBusy(): [busy: boolean, run: (work: () => Promise<unknown>) => Promise<void>] {
  const running = useRef(false);
  const [busy, setBusy] = useState(false);
  const run = useCallback(async (work: () => Promise<unknown>) => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await work();
    } finally {
      running.current = false;
      setBusy(false);
    }
  }, []);
  return [busy, run];
}
