import { useEffect, useState } from "react";

/**
 * For how long taps on a changed button are ignored. It is longer than the pause in a double tap,
 * and shorter than a user needs to notice the change.
 */
const SETTLING_MS = 300;

/**
 * For how long taps are ignored on a button where a second tap would do harm, for example close a
 * message before it is read.
 */
export const SECOND_TAP_MS = 1500;

/**
 * Whether `value` has stayed the same for `ms`. Use it to ignore taps on a button that has just
 * appeared or changed, because the user meant them for what was there before. `before`: a value
 * that counts as settled from the start; by default, the first `value`.
 */
export function useIsSettled(value: unknown, before = value, ms = SETTLING_MS): boolean {
  const [settled, setSettled] = useState<{ value: unknown }>({ value: before });
  useEffect(() => {
    const timer = setTimeout(() => setSettled({ value }), ms);
    return () => clearTimeout(timer);
  }, [value, ms]);
  return settled.value === value;
}
