import { useLayoutEffect, useRef } from "react";
import type { CartLines } from "../../shop/orders/lines";
import { coverLastTap } from "../../ui/TapCover";

/** When a dish leaves the list, the next one comes under the finger. */
export function useLinesCover({ length }: CartLines): void {
  const former = useRef(length);
  useLayoutEffect(() => {
    if (length < former.current) coverLastTap();
    former.current = length;
  }, [length]);
}
