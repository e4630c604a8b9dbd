import { useCallback, useRef } from "react";

/**
 * Ignores a press within `ms` after the last one. Use it where a press removes an item and the next
 * one moves under the finger.
 */
export function useDoublePressFilter(ms = 300): (press: () => void) => void {
  const last = useRef(0);
  return useCallback(
    (press) => {
      const isHasty = Date.now() - last.current < ms;
      last.current = Date.now();
      if (!isHasty) press();
    },
    [ms],
  );
}
