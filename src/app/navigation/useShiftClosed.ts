import { useEffect, useState } from "react";
import { subscribeShiftGuard } from "../../shop/shifts/shiftChanges";
import { computeShiftClosed } from "../../shop/shifts/shiftClosed";

/** Whether the signed-in device has to open a shift first. A check that fails changes nothing. */
export function useShiftClosed(loggedIn: boolean): boolean {
  const [closed, setClosed] = useState(false);

  useEffect(() => {
    if (!loggedIn) {
      setClosed(false);
      return;
    }
    let current = true;
    const check = async () => {
      const result = await computeShiftClosed();
      if (current && result !== null) setClosed(result);
    };
    void check();
    const unsubscribe = subscribeShiftGuard(check);
    return () => {
      current = false;
      unsubscribe();
    };
  }, [loggedIn]);

  return closed;
}
