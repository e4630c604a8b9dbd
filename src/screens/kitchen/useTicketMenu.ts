import { useCallback, useEffect, useRef } from "react";
import { type KitchenMenu, loadKitchenMenu, NO_MENU } from "../../shop/kitchen/kitchenMenu";
import { onPulled, pullMaster } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

/**
 * Returns the prices and stations of the dishes. If the device has none, it pulls them from the
 * backend once.
 */
export function useTicketMenu(): KitchenMenu {
  const hasPulled = useRef(false);
  const load = useCallback(async () => {
    const menu = await loadKitchenMenu();
    const isComplete = menu.prices.size > 0 && menu.stationNames.size > 0;
    if (isComplete || hasPulled.current) return menu;
    hasPulled.current = true;
    await pullMaster(["menu", "branchmenu", "station"]).catch(() => null);
    return loadKitchenMenu();
  }, []);
  const { data, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  return data ?? NO_MENU;
}
