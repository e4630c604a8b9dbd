import { useCallback, useEffect, useRef } from "react";

/**
 * Returns a function that gives an abort signal for the next request. Each call aborts the previous
 * request. The last one is aborted when the component is unmounted.
 */
export function useRequestSignal(): () => AbortSignal {
  const request = useRef(new AbortController());
  useEffect(() => () => request.current.abort(), []);
  return useCallback(() => {
    request.current.abort();
    request.current = new AbortController();
    return request.current.signal;
  }, []);
}
