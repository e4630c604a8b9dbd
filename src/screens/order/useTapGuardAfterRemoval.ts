import { useLayoutEffect, useRef } from "react";
import type { CartLines } from "../../shop/orders/lines";
import { blockLastTapPlace } from "../../ui/DoubleTapGuard";

/**
 * After a line was removed, blocks taps at the place of the last tap for a moment, because the next
 * line has moved there.
 */
export function useTapGuardAfterRemoval({ length }: CartLines): void {
  const previousLength = useRef(length);
  useLayoutEffect(() => {
    if (length < previousLength.current) blockLastTapPlace();
    previousLength.current = length;
  }, [length]);
}
