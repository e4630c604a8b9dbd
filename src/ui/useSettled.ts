import { useEffect, useState } from "react";

/** Longer than the pause in a double tap, and shorter than anybody needs to see what is new. */
const SETTLING_MS = 300;

/** For what would take the change off the screen, or call the guest, by a second tap on what stood there. */
export const SECOND_TAP_MS = 1500;

/**
 * Whether a value has stood for a moment. What takes the place of something else isn't meant by a press
 * that comes sooner. `before`: what stood there first.
 */
export function useSettled(value: unknown, before = value, ms = SETTLING_MS): boolean {
  const [settled, setSettled] = useState<{ value: unknown }>({ value: before });
  useEffect(() => {
    const timer = setTimeout(() => setSettled({ value }), ms);
    return () => clearTimeout(timer);
  }, [value, ms]);
  return settled.value === value;
}
