import { useEffect, useState } from "react";

const EMPTY_COUNT = { typed: "", note: "" };

/** The last typed count, and the `drawer` for which it was typed. */
let lastCount = { drawer: "", count: EMPTY_COUNT };

/**
 * The typed count and note of a drawer. They are restored when the user returns from another
 * screen, if `drawer` is still the same. `drawer`: a key made of the user, the shift and the
 * expected cash; null until these are known.
 */
export function useDrawerCount(drawer: string | null) {
  const [count, setCount] = useState(EMPTY_COUNT);
  useEffect(() => {
    if (drawer !== null && drawer === lastCount.drawer) setCount(lastCount.count);
  }, [drawer]);
  useEffect(() => {
    if (drawer !== null) lastCount = { drawer, count };
  }, [drawer, count]);
  return {
    ...count,
    setTyped: (change: (before: string) => string) =>
      setCount((before) => ({ ...before, typed: change(before.typed) })),
    setNote: (note: string) => setCount((before) => ({ ...before, note })),
  };
}
