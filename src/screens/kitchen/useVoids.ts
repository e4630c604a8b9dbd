import { useCallback, useEffect, useState } from "react";
import { repeat } from "../../base/repeat";
import {
  forgetOldVoids,
  listUnseenVoids,
  noteVoid,
  noteVoidsSeen,
} from "../../shop/kitchen/unseenVoids";
import type { VoidNews } from "../../shop/kitchen/voidedDishes";

const REVIEW_EVERY_MS = 600_000;

/**
 * Returns the voided dishes that no cook has confirmed yet. They are stored, so they stay when
 * another screen opens or the app restarts.
 */
export function useVoids() {
  const [voids, setVoids] = useState(listUnseenVoids);
  useEffect(() => {
    const review = async () => {
      await forgetOldVoids();
      setVoids(listUnseenVoids());
    };
    void review();
    return repeat(REVIEW_EVERY_MS, review);
  }, []);
  const add = useCallback((news: VoidNews) => {
    noteVoid(news);
    setVoids(listUnseenVoids());
  }, []);
  const clear = useCallback(() => {
    noteVoidsSeen();
    setVoids([]);
  }, []);
  return { voids, add, clear };
}
