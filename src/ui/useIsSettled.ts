import { useEffect, useState } from "react";

/** Longer than the pause in a double tap, and shorter than a user needs to notice a change. */
const SETTLING_MS = 300;

/**
 * A longer time, for buttons after which a second tap would do harm: it would close a message
 * before it is read, or call a guest.
 */
export const SECOND_TAP_MS = 1500;

/**
 * Whether `value` has stayed the same for `ms`. Use it to ignore taps on a button that has just
 * appeared or changed, because they were meant for what was there before. `before`: the value that
 * counts as unchanged at first.
 */
export function useIsSettled(value: unknown, before = value, ms = SETTLING_MS): boolean {
  const [settled, setSettled] = useState<{ value: unknown }>({ value: before });
  useEffect(() => {
    const timer = setTimeout(() => setSettled({ value }), ms);
    return () => clearTimeout(timer);
  }, [value, ms]);
  return settled.value === value;
}
