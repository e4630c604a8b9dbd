import { useCallback, useEffect, useState } from "react";
import { callRepeatedly } from "../../base/callRepeatedly";
import {
  confirmVoids,
  forgetOldVoids,
  listUnseenVoids,
  storeUnseenVoid,
} from "../../shop/kitchen/unseenVoids";
import type { VoidedDishes } from "../../shop/kitchen/voidedDishes";

const REVIEW_EVERY_MS = 600_000;

/**
 * Returns the voided dishes that no cook has confirmed yet, except those voided over eight hours
 * ago. They are stored, so they stay when another screen opens or the app restarts.
 */
export function useUnseenVoids() {
  const [voids, setVoids] = useState(listUnseenVoids);
  useEffect(() => {
    const review = async () => {
      await forgetOldVoids();
      setVoids(listUnseenVoids());
    };
    void review();
    return callRepeatedly(REVIEW_EVERY_MS, review);
  }, []);
  const add = useCallback((news: VoidedDishes) => {
    storeUnseenVoid(news);
    setVoids(listUnseenVoids());
  }, []);
  const clear = useCallback(() => {
    confirmVoids();
    setVoids([]);
  }, []);
  return { voids, add, clear };
}
