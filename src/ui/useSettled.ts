import { useEffect, useState } from "react";

/**
 * Whether a value has stood for half a second. A button that takes the place of another one isn't meant
 * by a press that comes sooner.
 */
export function useSettled(value: unknown): boolean {
  const [settled, setSettled] = useState<{ value: unknown }>({ value });
  useEffect(() => {
    const timer = setTimeout(() => setSettled({ value }), 500);
    return () => clearTimeout(timer);
  }, [value]);
  return settled.value === value;
}
