import { useCallback, useState } from "react";
import { KNOWN_TICKETS, NO_QUEUE, type QueueLists } from "../../shop/displays/queueLists";
import { useQueue } from "./useQueue";

/** The branch's queue with all that is known of it; null until anything is. */
export function useQueueBoard(branchId: string) {
  const [lists, setLists] = useState<QueueLists | null>(null);
  const change = useCallback(
    (next: (before: QueueLists) => QueueLists) => setLists((before) => next(before ?? NO_QUEUE)),
    [],
  );
  return { lists, ...useQueue(branchId, KNOWN_TICKETS, change) };
}
