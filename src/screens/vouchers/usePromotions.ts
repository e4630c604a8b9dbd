import { useCallback, useEffect, useRef } from "react";
import { mergeInOldOrder } from "../../base/mergeInOldOrder";
import {
  loadPromotions,
  type PromoItem,
  type PromotionList,
} from "../../shop/vouchers/promotionList";
import { onPulled } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

const NO_ITEMS: readonly PromoItem[] = [];

/**
 * The vouchers and promotions that can be put on a bill; null until they are loaded. New ones from
 * a pull are added at the end, so that they don't move the other cards.
 */
export function usePromotions(): PromotionList | null {
  const listedItems = useRef(NO_ITEMS);
  const load = useCallback(async () => {
    const list = await loadPromotions();
    listedItems.current = mergeInOldOrder(listedItems.current, list.items, ({ code }) => code);
    return { ...list, items: listedItems.current };
  }, []);
  const { data, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  return data;
}
