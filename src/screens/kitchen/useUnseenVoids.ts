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
 * Returns the voided dishes that no cook has confirmed yet. They are stored, so they stay when
 * another screen opens or the app restarts. After eight hours they are removed, once the backend's
 * clock has confirmed their age.
 */
export function useUnseenVoids() {
  const [voids, setVoids] = useState(listUnseenVoids);
  useEffect(() => {
    const removeOldVoids = async () => {
      await forgetOldVoids();
      setVoids(listUnseenVoids());
    };
    void removeOldVoids();
    return callRepeatedly(REVIEW_EVERY_MS, removeOldVoids);
  }, []);
  const add = useCallback((voided: VoidedDishes) => {
    storeUnseenVoid(voided);
    setVoids(listUnseenVoids());
  }, []);
  const clear = useCallback(() => {
    confirmVoids();
    setVoids([]);
  }, []);
  return { voids, add, clear };
}
