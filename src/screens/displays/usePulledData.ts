import { useEffect } from "react";
import { onPulled } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

/** As `useFreshData`, for a screen that stays open while the merchant changes what it shows. */
export function usePulledData<T>(load: () => Promise<T>): T | null {
  const { data, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  return data;
}
