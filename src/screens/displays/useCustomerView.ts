import { useCallback, useEffect, useRef, useState } from "react";
import { subscribeQueueEvents } from "../../backend/realtime/eventStreams";
import { onWsMessage } from "../../backend/realtime/messages";
import { isSseConfigured } from "../../backend/realtime/sseClient";
import { subscribeSseFeed, terminalFeedId } from "../../backend/realtime/sseFeeds";
import { noteFailure } from "../../base/failures";
import { repeat } from "../../base/repeat";
import { getTerminal } from "../../session/binding";
import {
  type CustomerView,
  clearOrder,
  EMPTY_VIEW,
  showEvent,
  showMessage,
  showSale,
  stayMs,
} from "../../shop/displays/customerView";
import { DISPLAY_STALE_MS, subscribeDisplay } from "../../shop/displays/displayBus";
import {
  isBackendConfigured,
  resolveDisplaySseTerminalId,
  resolvePairedKasirCode,
} from "../../shop/displays/displaySource";
import { subscribeLocalSale } from "../../shop/displays/localSales";
import { DISPLAY_TICKETS, takeUpdate } from "../../shop/displays/queueLists";
import { parseQueuePayload } from "../../shop/displays/queuePayload";
import { loadStoredQueue, noteCall } from "../../shop/kitchen/storedQueue";

const POLL_MS = 60_000;

type DisplayPlace = {
  /** It only shows something, and keeps what its till said last. */
  isViewOnly: boolean;
  /** A customer display without a till shows nothing. */
  isUnpaired: boolean;
  /** The till that a customer display follows; the empty text for all of the branch. */
  pairedId: string;
};

type HeardView = {
  view: CustomerView;
  isLive: boolean;
  /** When something was heard last; 0 before the first time. */
  heardAt: number;
};

/** What the customers see, as tills, backend and the device's own sales tell it. */
export function useCustomerView(place: DisplayPlace): HeardView {
  const { isViewOnly, isUnpaired, pairedId } = place;
  const [view, setView] = useState(EMPTY_VIEW);
  const [heardAt, setHeardAt] = useState(0);
  const latest = useRef(0);
  const hasTillSpoken = useRef(false);
  const followed = resolveDisplaySseTerminalId();
  const isLive = useFeed(followed) && isBackendConfigured(followed);

  const hear = useCallback((change: (view: CustomerView) => CustomerView) => {
    latest.current = Date.now();
    setHeardAt(latest.current);
    setView(change);
  }, []);

  useEffect(() => {
    if (isUnpaired) return;
    const stops = [
      subscribeDisplay((event) => {
        hasTillSpoken.current = true;
        if (event.type === "call") noteCall(event.ticket);
        hear((before) => showEvent(before, event));
      }),
      subscribeLocalSale((sale) => hear((before) => showSale(before, sale))),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [isUnpaired, hear]);

  // Each word about an order, even the same, begins its time anew.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the order counts
  useEffect(() => {
    const ms = stayMs(view);
    if (ms === null) return;
    const timer = setTimeout(() => setView(clearOrder), ms);
    return () => clearTimeout(timer);
  }, [view.order]);

  useEffect(() => {
    const branchId = getTerminal().branchId;
    // A view-only display has no list of numbers.
    if (isViewOnly || branchId === "" || !isSseConfigured()) return;
    return subscribeQueueEvents(branchId, ({ type, data }) => {
      const update = parseQueuePayload(data, type);
      // It may come from any till of the branch, so it doesn't count as heard from this one.
      setView(({ queue, order }) => ({ queue: takeUpdate(queue, update, DISPLAY_TICKETS), order }));
    });
  }, [isViewOnly]);

  useEffect(() => {
    if (isUnpaired || isLive) return;
    return onWsMessage((message) => hear((before) => showMessage(before, message)));
  }, [isUnpaired, isLive, hear]);

  useEffect(() => {
    if (isUnpaired || isLive) return;
    const isNeeded = () =>
      Date.now() - latest.current > DISPLAY_STALE_MS && !(isViewOnly && hasTillSpoken.current);
    const poll = async () => {
      const branchId = getTerminal().branchId;
      if (branchId === "" || !isNeeded()) return;
      const code = pairedId && (await resolvePairedKasirCode(branchId, pairedId));
      const stored = await loadStoredQueue(branchId, DISPLAY_TICKETS, code);
      const { preparing, ready, running, hasSales } = stored;
      // The stream may be open by now, but tells nothing of what was before.
      if (!isNeeded()) return;
      setView(({ queue, order }) => ({
        queue: hasSales ? { preparing, ready } : queue,
        order: running && running.lines.length > 0 ? running : order,
      }));
    };
    poll().catch(noteFailure("read what guests see"));
    return repeat(POLL_MS, poll);
  }, [isUnpaired, isViewOnly, isLive, pairedId]);

  return { view, isLive, heardAt };
}

/** Whether the terminal's event stream is open. */
function useFeed(terminalId: string): boolean {
  const [isOnline, setIsOnline] = useState(false);
  useEffect(
    () =>
      subscribeSseFeed(terminalFeedId(terminalId), (status) => setIsOnline(status === "online")),
    [terminalId],
  );
  return isOnline;
}
