import { useEffect, useRef, useState } from "react";
import { subscribeQueueEvents } from "../../backend/realtime/eventStreams";
import { isSseConfigured } from "../../backend/realtime/sseClient";
import { noteFailure } from "../../base/failures";
import { repeat } from "../../base/repeat";
import { getPlaceTag } from "../../session/device/effectiveTag";
import { isViewOnlyTag } from "../../session/device/terminalTag";
import { subscribeLocalSale } from "../../shop/displays/localSales";
import { joinQueue, NO_QUEUE, type QueueLists, takeUpdate } from "../../shop/displays/queueLists";
import { parseQueuePayload } from "../../shop/displays/queuePayload";
import { loadStoredQueue, WAITING_MS } from "../../shop/kitchen/storedQueue";

const POLL_MS = 60_000;

type Queue = {
  isLive: boolean;
  /** When the branch's queue spoke last; 0 before the first time. */
  heardAt: number;
};

/**
 * Follows the branch's queue for whatever shows it: its stream, which alone knows what the kitchen has
 * served, and while that is silent the device's own sales. `change` has to stay the same function.
 */
export function useQueue(
  branchId: string,
  most: number,
  change: (next: (before: QueueLists) => QueueLists) => void,
): Queue {
  const [isLive, setIsLive] = useState(false);
  const [heardAt, setHeardAt] = useState(0);
  const spokenAt = useRef(0);
  const hasStream = isSseConfigured() && branchId !== "";

  useEffect(() => {
    if (!hasStream) return;
    const stop = subscribeQueueEvents(
      branchId,
      ({ type, data }) => {
        spokenAt.current = Date.now();
        setHeardAt(spokenAt.current);
        const update = parseQueuePayload(data, type);
        change((before) => takeUpdate(before, update, most));
      },
      { onStatus: (status) => setIsLive(status === "online") },
    );
    return () => {
      stop();
      spokenAt.current = 0;
      setIsLive(false);
    };
  }, [hasStream, branchId, most, change]);

  useEffect(() => {
    if (isLive || branchId === "") return;
    let isOpen = true;
    const read = async () => {
      const heard = spokenAt.current;
      // A device that sells nothing knows less than its stream has said.
      if (heard > 0 && isViewOnlyTag(getPlaceTag())) return;
      const since = heard > Date.now() - WAITING_MS ? heard : 0;
      const stored = await loadStoredQueue(branchId, most, since);
      if (!isOpen || heard !== spokenAt.current) return;
      change((before) => joinQueue(since > 0 ? before : NO_QUEUE, stored, most));
    };
    const readNow = () => void read().catch(noteFailure("read the stored queue"));
    readNow();
    const stops = [repeat(POLL_MS, read), subscribeLocalSale(readNow)];
    return () => {
      isOpen = false;
      for (const stop of stops) stop();
    };
  }, [isLive, branchId, most, change]);

  return { isLive, heardAt };
}
