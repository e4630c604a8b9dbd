import { useCallback, useState } from "react";
import { MAX_STORED_TICKETS, NO_QUEUE, type QueueLists } from "../../shop/displays/queueLists";
import { useQueue } from "./useQueue";

/** Returns the branch's queue for a board. `lists` is null until the first data have arrived. */
export function useQueueBoard(branchId: string) {
  const [lists, setLists] = useState<QueueLists | null>(null);
  const change = useCallback(
    (next: (before: QueueLists) => QueueLists) => setLists((before) => next(before ?? NO_QUEUE)),
    [],
  );
  return { lists, ...useQueue(branchId, MAX_STORED_TICKETS, change) };
}
