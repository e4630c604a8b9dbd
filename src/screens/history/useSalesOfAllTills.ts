import { useCallback } from "react";
import { noteFailure } from "../../base/failures";
import { pullLatestSales } from "../../sync/pull/pullMaster";
import { useOnFront } from "../../ui/useOnFront";

/** By then the screen shows the device's own sales. A pull would slow that down, and who only passes by needs none. */
const AFTER_MS = 500;

/**
 * Pulls the latest sales of all tills each time that the screen or the app comes to the front, and when the network
 * comes back. Returns a function that pulls them at once. `onPulled` tells the screen when they are there.
 */
export function useSalesOfAllTills(online: boolean | null): () => void {
  const pull = useCallback(() => {
    if (online) void pullLatestSales().catch(noteFailure("pull the latest sales"));
  }, [online]);
  useOnFront(pull, AFTER_MS);
  return pull;
}
