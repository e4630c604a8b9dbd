import { useEffect, useRef, useState } from "react";
import { subscribeQueueEvents } from "../../backend/realtime/eventStreams";
import { isSseConfigured } from "../../backend/realtime/sseClient";
import { callRepeatedly } from "../../base/callRepeatedly";
import { logAndReturn } from "../../base/failures";
import { getBoundOrDeviceTag } from "../../session/device/deviceTag";
import { isViewOnlyTag } from "../../session/device/terminalTag";
import { subscribeLocalSale } from "../../shop/displays/localSales";
import {
  addLaterChanges,
  applyQueueUpdate,
  NO_QUEUE,
  type QueueLists,
} from "../../shop/displays/queueLists";
import { parseQueuePayload } from "../../shop/displays/queuePayload";
import { loadStoredQueue, MAX_WAITING_MS } from "../../shop/kitchen/storedQueue";

const POLL_MS = 60_000;

type QueueState = {
  isLive: boolean;
  /**
   * When the last event of the branch's queue arrived, in ms since 1970; 0 before the first one.
   */
  heardAt: number;
};

/**
 * Calls `change` with each update of the branch's queue numbers. The updates come from the branch's
 * event stream, because only that reports which orders the kitchen has served. While the stream is
 * closed, the sales stored on this device are used. A device that is only a display keeps the last
 * numbers instead, if it has received any. Does nothing if `branchId` is empty. `change` must be
 * the same function on each render.
 */
export function useQueue(
  branchId: string,
  most: number,
  change: (next: (before: QueueLists) => QueueLists) => void,
): QueueState {
  const [isLive, setIsLive] = useState(false);
  const [heardAt, setHeardAt] = useState(0);
  const lastEventAt = useRef(0);
  const hasStream = isSseConfigured() && branchId !== "";

  useEffect(() => {
    if (!hasStream) return;
    const stop = subscribeQueueEvents(
      branchId,
      ({ type, data }) => {
        lastEventAt.current = Date.now();
        setHeardAt(lastEventAt.current);
        const update = parseQueuePayload(data, type);
        change((before) => applyQueueUpdate(before, update, most));
      },
      { onStatus: (status) => setIsLive(status === "online") },
    );
    return () => {
      stop();
      lastEventAt.current = 0;
      setIsLive(false);
    };
  }, [hasStream, branchId, most, change]);

  useEffect(() => {
    if (isLive || branchId === "") return;
    let isOpen = true;
    const read = async () => {
      const eventAt = lastEventAt.current;
      // A device that sells nothing has no sales of its own. What the stream sent last is better.
      if (eventAt > 0 && isViewOnlyTag(getBoundOrDeviceTag())) return;
      const since = eventAt > Date.now() - MAX_WAITING_MS ? eventAt : 0;
      const stored = await loadStoredQueue(branchId, most, since);
      if (!isOpen || eventAt !== lastEventAt.current) return;
      change((before) => addLaterChanges(since > 0 ? before : NO_QUEUE, stored, most));
    };
    const readNow = () => void read().catch(logAndReturn("read the stored queue"));
    readNow();
    const stops = [callRepeatedly(POLL_MS, read), subscribeLocalSale(readNow)];
    return () => {
      isOpen = false;
      for (const stop of stops) stop();
    };
  }, [isLive, branchId, most, change]);

  return { isLive, heardAt };
}
