import { useEffect } from "react";
import { onPulled } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

/**
 * Like `useFreshData`, but also reads again after each pull. For screens that stay open all day.
 */
export function usePulledData<T>(load: () => Promise<T>): T | null {
  const { data, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  return data;
}
