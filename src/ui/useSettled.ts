import { useEffect, useState } from "react";

/**
 * False for a moment after the screen, or what `shown` names, has changed: the second half of a double
 * tap is meant for what stood there before.
 */
export function useSettled(shown: unknown = null, ms = 250): boolean {
  const [settled, setSettled] = useState<{ shown: unknown } | null>(null);
  useEffect(() => {
    const timer = setTimeout(() => setSettled({ shown }), ms);
    return () => clearTimeout(timer);
  }, [shown, ms]);
  return settled !== null && settled.shown === shown;
}
