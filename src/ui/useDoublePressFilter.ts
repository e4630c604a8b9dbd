import { useCallback, useRef } from "react";

/**
 * Returns a function that runs a press, unless the last press was less than `ms` ago. Use it where
 * a press removes an item and the next item moves under the finger.
 */
export function useDoublePressFilter(ms = 300): (press: () => void) => void {
  const lastPressAt = useRef(0);
  return useCallback(
    (press) => {
      const isDoublePress = Date.now() - lastPressAt.current < ms;
      lastPressAt.current = Date.now();
      if (!isDoublePress) press();
    },
    [ms],
  );
}
