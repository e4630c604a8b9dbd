import { useCallback, useEffect, useState } from "react";
import { useRequestSignal } from "./useRequestSignal";

/**
 * Asks when the screen opens and whenever the question changes; null until the answer is there. An
 * answer that comes too late is dropped.
 */
export function useAnswer<T extends object>(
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
