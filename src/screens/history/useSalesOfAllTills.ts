import { useCallback } from "react";
import { noteFailure } from "../../base/failures";
import { pullLatestSales } from "../../sync/pull/pullMaster";
import { useOnFront } from "../../ui/useOnFront";

/** The screen first shows the device's own sales, which a pull would slow down. A shorter visit pulls nothing. */
const DELAY_MS = 500;

/**
 * Pulls the latest sales of all tills each time that the screen or the app comes to the front, and when the network
 * comes back. Returns a function that pulls them at once. `onPulled` tells the screen when they are there.
 */
export function useSalesOfAllTills(online: boolean | null): () => void {
  const pull = useCallback(() => {
    if (online) void pullLatestSales().catch(noteFailure("pull the latest sales"));
  }, [online]);
  useOnFront(pull, DELAY_MS);
  return pull;
}
