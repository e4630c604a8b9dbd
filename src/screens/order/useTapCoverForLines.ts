import { useLayoutEffect, useRef } from "react";
import type { CartLines } from "../../shop/orders/lines";
import { blockLastTapPlace } from "../../ui/DoubleTapGuard";

/**
 * Blocks taps for a moment after a line was removed, because the next line then moves under the
 * finger.
 */
export function useTapCoverForLines({ length }: CartLines): void {
  const former = useRef(length);
  useLayoutEffect(() => {
    if (length < former.current) blockLastTapPlace();
    former.current = length;
  }, [length]);
}
