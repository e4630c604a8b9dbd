import { useEffect } from "react";
import { loadSoldOut } from "../../shop/menu/loadCatalogue";
import { subscribeMenuChanges } from "../../shop/menu/menuChanges";
import { onPulled } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";
import { useTillSettings } from "./useOpenBillPart";

const NO_DISHES: ReadonlySet<string> = new Set();

/**
 * The ids of the sold-out dishes. Empty until they are read, and if the merchant sells these dishes
 * anyway.
 */
export function useSoldOut(): ReadonlySet<string> {
  const { sellsSoldOut } = useTillSettings();
  const { data, readAgain } = useFreshData(loadSoldOut);
  useEffect(() => onPulled(readAgain), [readAgain]);
  useEffect(() => subscribeMenuChanges(readAgain), [readAgain]);
  return data && !sellsSoldOut ? data : NO_DISHES;
}
