import { useEffect, useState } from "react";
import { homeRouteFor } from "../../session/device/terminalTag";
import { subscribeShiftGuard } from "../../shop/shifts/shiftChanges";
import { computeShiftClosed } from "../../shop/shifts/shiftClosed";

/**
 * Whether the signed-in device must open its next shift, as `computeShiftClosed` decides. False
 * until the first check has ended. If a later check fails, the last result stays.
 */
export function useMustOpenShift(loggedIn: boolean, role: string): boolean {
  const isKitchen = homeRouteFor(role) === "Kitchen";
  const [closed, setClosed] = useState(false);

  useEffect(() => {
    if (!loggedIn) {
      setClosed(false);
      return;
    }
    let isCurrent = true;
    const check = async () => {
      const result = await computeShiftClosed(isKitchen);
      if (isCurrent && result !== null) setClosed(result);
    };
    void check();
    const unsubscribe = subscribeShiftGuard(check);
    return () => {
      isCurrent = false;
      unsubscribe();
    };
  }, [loggedIn, isKitchen]);

  return closed;
}
