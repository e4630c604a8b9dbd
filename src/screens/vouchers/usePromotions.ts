import { useCallback, useEffect, useRef } from "react";
import { keepPlaces } from "../../base/keepPlaces";
import {
  loadPromotions,
  type PromoItem,
  type PromotionList,
} from "../../shop/vouchers/promotionList";
import { onPulled } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

const NONE: readonly PromoItem[] = [];

/** What can be taken off a bill, with what a pull brings meanwhile; null until it could be read. */
export function usePromotions(): PromotionList | null {
  const before = useRef(NONE);
  const load = useCallback(async () => {
    const list = await loadPromotions();
    before.current = keepPlaces(before.current, list.items, ({ code }) => code);
    return { ...list, items: before.current };
  }, []);
  const { data, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  return data;
}
