import { useEffect, useState } from "react";

/** Longer than the pause in a double tap, and shorter than anybody needs to see what is new. */
const SETTLING_MS = 300;

/**
 * Whether a value has stood for a moment. What takes the place of something else isn't meant by a press
 * that comes sooner. `before`: what stood there first.
 */
export function useSettled(value: unknown, before = value): boolean {
  const [settled, setSettled] = useState<{ value: unknown }>({ value: before });
  useEffect(() => {
    const timer = setTimeout(() => setSettled({ value }), SETTLING_MS);
    return () => clearTimeout(timer);
  }, [value]);
  return settled.value === value;
}
