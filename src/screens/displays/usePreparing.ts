/*
 * Counts the branch's orders in preparation at once and then every 30 seconds, skipping a turn
 * while the app isn't active.
 */
import { useEffect, useState } from "react";
import { noteFailure } from "../../base/failures";
import { repeat } from "../../base/repeat";
import { appState } from "../../platform/appState";
import { countPreparing } from "../../shop/kitchen/storedQueue";
import { useConnectivity } from "../../ui/useConnectivity";

const COUNT_MS = 30_000;

/** How many orders are in preparation, and when they were counted; 0 before the first time. */
export function usePreparing(branchId: string): { count: number; countedAt: number } {
  const { online } = useConnectivity();
  const [counted, setCounted] = useState({ count: 0, countedAt: 0 });
  useEffect(() => {
    // Only `false` counts as offline. The last count then stays, and its `countedAt` shows how old
    // it is.
    if (online === false || branchId === "") return;
    let isOpen = true;
    const recount = async () => {
      const count = await countPreparing(branchId);
      // A count that ends after the cleanup is dropped, so a slow answer for the previous branch
      // can't replace the new one's.
      if (isOpen) setCounted({ count, countedAt: Date.now() });
    };
    recount().catch(noteFailure("count what is being prepared"));
    const stop = repeat(COUNT_MS, () => appState.isActive() && recount());
    return () => {
      isOpen = false;
      stop();
    };
  }, [online, branchId]);
  return counted;
}
