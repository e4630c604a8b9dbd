import { useCallback } from "react";
import { logAndReturn } from "../../base/failures";
import { pullLatestSales } from "../../sync/pull/pullMaster";
import { useOnFocus } from "../../ui/useOnFocus";

/**
 * The pause before the pull, in which the screen shows the device's own sales: a pull would slow
 * that down. If the screen is left earlier, nothing is pulled.
 */
const DELAY_MS = 500;

/**
 * Pulls the latest sales of all tills each time the screen or the app comes to the front, and when
 * the network is back. Returns a function that pulls them immediately. Nothing is pulled without a
 * network. Use `onPulled` to be notified when the sales have arrived.
 */
export function usePullOfAllSales(online: boolean | null): () => void {
  const pull = useCallback(() => {
    if (online) void pullLatestSales().catch(logAndReturn("pull the latest sales"));
  }, [online]);
  useOnFocus(pull, DELAY_MS);
  return pull;
}
