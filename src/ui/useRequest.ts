import { useCallback, useEffect, useState } from "react";
import { useRequestSignal } from "./useRequestSignal";

/**
 * Calls `ask` when the component is mounted and whenever `ask` changes. The answer is null while a
 * request runs, and if `ask` rejects. If a newer request was started meanwhile, the older answer is
 * ignored.
 */
export function useRequest<T extends object>(
  ask: () => Promise<T>,
): [answer: T | null, askAgain: () => void] {
  const [answer, setAnswer] = useState<T | null>(null);
  const nextSignal = useRequestSignal();
  const askNow = useCallback(async () => {
    const signal = nextSignal();
    setAnswer(null);
    const next = await ask();
    if (!signal.aborted) setAnswer(next);
  }, [ask, nextSignal]);

  useEffect(() => {
    void askNow();
  }, [askNow]);

  return [answer, askNow];
}
