import { useCallback, useEffect, useRef } from "react";
import { type KitchenMenu, loadKitchenMenu, NO_MENU } from "../../shop/kitchen/kitchenMenu";
import { onPulled, pullMaster } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

/**
 * Returns the prices and stations of the dishes. If the device has none, it pulls them from the
 * backend once.
 */
export function useTicketMenu(): KitchenMenu {
  const hasAsked = useRef(false);
  const load = useCallback(async () => {
    const menu = await loadKitchenMenu();
    const isWhole = menu.prices.size > 0 && menu.stationNames.size > 0;
    if (isWhole || hasAsked.current) return menu;
    hasAsked.current = true;
    await pullMaster(["menu", "branchmenu", "station"]).catch(() => null);
    return loadKitchenMenu();
  }, []);
  const { data, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  return data ?? NO_MENU;
}
