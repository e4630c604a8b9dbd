import { useEffect, useState } from "react";

const NOTHING = { typed: "", note: "" };

/** What was typed last, and for which drawer. */
let last = { drawer: "", count: NOTHING };

/**
 * What somebody has counted. It is there again when they come back from the recap or from clocking in, as long
 * as `drawer` is the same: who counts, in which shift, and what should be there. null until that is known.
 */
export function useCount(drawer: string | null) {
  const [count, setCount] = useState(NOTHING);
  useEffect(() => {
    if (drawer !== null && drawer === last.drawer) setCount(last.count);
  }, [drawer]);
  useEffect(() => {
    if (drawer !== null) last = { drawer, count };
  }, [drawer, count]);
  return {
    ...count,
    setTyped: (change: (before: string) => string) =>
      setCount((before) => ({ ...before, typed: change(before.typed) })),
    setNote: (note: string) => setCount((before) => ({ ...before, note })),
  };
}
