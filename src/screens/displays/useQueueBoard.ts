import { useEffect, useRef, useState } from "react";
import { subscribeQueueEvents } from "../../backend/realtime/eventStreams";
import { isSseConfigured } from "../../backend/realtime/sseClient";
import { noteFailure } from "../../base/failures";
import { repeat } from "../../base/repeat";
import { getPlaceTag } from "../../session/device/effectiveTag";
import { isViewOnlyTag } from "../../session/device/terminalTag";
import {
  KNOWN_TICKETS,
  NO_QUEUE,
  type QueueLists,
  takeUpdate,
} from "../../shop/displays/queueLists";
import { parseQueuePayload } from "../../shop/displays/queuePayload";
import { loadStoredQueue } from "../../shop/kitchen/storedQueue";

const POLL_MS = 60_000;

type QueueBoard = {
  /** null until anything is known. */
  lists: QueueLists | null;
  isLive: boolean;
  /** When the branch's queue spoke last; 0 before the first time. */
  heardAt: number;
};

/** The branch's queue, from its stream, and until that has spoken from the device's own sales. */
export function useQueueBoard(branchId: string): QueueBoard {
  const [lists, setLists] = useState<QueueLists | null>(null);
  const [isLive, setIsLive] = useState(false);
  const [heardAt, setHeardAt] = useState(0);
  const hasSpoken = useRef(false);
  const hasStream = isSseConfigured() && branchId !== "";

  useEffect(() => {
    if (!hasStream) return;
    const stop = subscribeQueueEvents(
      branchId,
      ({ type, data }) => {
        hasSpoken.current = true;
        setHeardAt(Date.now());
        const update = parseQueuePayload(data, type);
        setLists((before) => takeUpdate(before ?? NO_QUEUE, update, KNOWN_TICKETS));
      },
      { onStatus: (status) => setIsLive(status === "online") },
    );
    return () => {
      stop();
      hasSpoken.current = false;
      setIsLive(false);
    };
  }, [hasStream, branchId]);

  useEffect(() => {
    if (isLive || branchId === "") return;
    let isOpen = true;
    // A device that sells nothing knows less than its stream has said.
    const isNeeded = () => isOpen && !(hasSpoken.current && isViewOnlyTag(getPlaceTag()));
    const poll = async () => {
      if (!isNeeded()) return;
      const { preparing, ready } = await loadStoredQueue(branchId, KNOWN_TICKETS);
      if (isNeeded()) setLists({ preparing, ready });
    };
    poll().catch(noteFailure("read the stored queue"));
    const stop = repeat(POLL_MS, poll);
    return () => {
      isOpen = false;
      stop();
    };
  }, [isLive, branchId]);

  return { lists, isLive, heardAt };
}
