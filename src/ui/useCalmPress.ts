import { useCallback, useRef } from "react";

/** Drops a press that follows right after another, where what is pressed makes way for its neighbour. */
export function useCalmPress(ms = 300): (press: () => void) => void {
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
