import { useCallback, useEffect, useRef } from "react";

/** A signal for the next request; the one before it ends, and the last when the screen closes. */
export function useRequestSignal(): () => AbortSignal {
  const request = useRef(new AbortController());
  useEffect(() => () => request.current.abort(), []);
  return useCallback(() => {
    request.current.abort();
    request.current = new AbortController();
    return request.current.signal;
  }, []);
}
