import { useCallback, useEffect, useState } from "react";
import { useRequestSignal } from "./useRequestSignal";

/**
 * Calls `request` when the component is mounted and whenever `request` changes. The answer is null
 * while a request runs, and if `request` rejects. If a newer request was started meanwhile, the
 * older answer is ignored.
 */
export function useRequest<T extends object>(
  request: () => Promise<T>,
): [answer: T | null, askAgain: () => void] {
  const [answer, setAnswer] = useState<T | null>(null);
  const nextSignal = useRequestSignal();
  const sendRequest = useCallback(async () => {
    const signal = nextSignal();
    setAnswer(null);
    const next = await request();
    if (!signal.aborted) setAnswer(next);
  }, [request, nextSignal]);

  useEffect(() => {
    void sendRequest();
  }, [sendRequest]);

  return [answer, sendRequest];
}
