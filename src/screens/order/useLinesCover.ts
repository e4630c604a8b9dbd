import { useLayoutEffect, useRef } from "react";
import type { CartLines } from "../../shop/orders/lines";
import { coverLastTap } from "../../ui/TapCover";

/**
 * Blocks taps for a moment after a line was removed, because the next line then moves under the
 * finger.
 */
export function useLinesCover({ length }: CartLines): void {
  const former = useRef(length);
  useLayoutEffect(() => {
    if (length < former.current) coverLastTap();
    former.current = length;
  }, [length]);
}
