import { useCallback, useEffect, useRef, useState } from "react";
import { onWsMessage } from "../../backend/realtime/messages";
import { subscribeSseFeed, terminalFeedId } from "../../backend/realtime/sseFeeds";
import { callRepeatedly } from "../../base/callRepeatedly";
import { logAndReturn } from "../../base/failures";
import { getTerminal } from "../../session/binding";
import {
  type CustomerView,
  clearOrder,
  EMPTY_VIEW,
  showBackendMessage,
  showEvent,
  showSale,
  timeUntilCleared,
} from "../../shop/displays/customerView";
import { DISPLAY_STALE_MS, subscribeDisplay } from "../../shop/displays/displayBus";
import {
  isBackendConfigured,
  resolveDisplaySseTerminalId,
  resolvePairedKasirCode,
} from "../../shop/displays/displaySource";
import { subscribeLocalSale } from "../../shop/displays/localSales";
import { MAX_DISPLAY_TICKETS, type QueueLists } from "../../shop/displays/queueLists";
import { loadNewestOpenSale, recordCalledNumber } from "../../shop/kitchen/storedQueue";
import { useQueue } from "./useQueue";

const POLL_MS = 60_000;

type DisplayPairing = {
  /**
   * Whether the device is only a display. Once a till has sent an event, such a device no longer
   * shows unpaid sales from its own database.
   */
  isViewOnly: boolean;
  /** Whether this is a customer display without a paired till. It shows no order then. */
  isUnpaired: boolean;
  /** The id of the till with which this customer display is paired; empty if there is none. */
  pairedId: string;
};

type CustomerViewState = {
  view: CustomerView;
  isLive: boolean;
  /**
   * When the last event or sale arrived, in ms since 1970; 0 before the first one. The branch's
   * queue events don't count.
   */
  heardAt: number;
};

/**
 * Returns what a customer display shows: the order and, unless the device is only a display, the
 * queue. The data come from events of the tills, from the backend and from this device's own sales.
 */
export function useCustomerView(pairing: DisplayPairing): CustomerViewState {
  const { isViewOnly, isUnpaired, pairedId } = pairing;
  const [view, setView] = useState(EMPTY_VIEW);
  const [heardAt, setHeardAt] = useState(0);
  const lastUpdateAt = useRef(0);
  const hasTillEvent = useRef(false);
  const followedTerminalId = resolveDisplaySseTerminalId();
  const isLive = useIsStreamOpen(followedTerminalId) && isBackendConfigured(followedTerminalId);

  const updateView = useCallback((change: (view: CustomerView) => CustomerView) => {
    lastUpdateAt.current = Date.now();
    setHeardAt(lastUpdateAt.current);
    setView(change);
  }, []);

  useEffect(() => {
    if (isUnpaired) return;
    const stops = [
      subscribeDisplay((event) => {
        hasTillEvent.current = true;
        if (event.type === "call") recordCalledNumber(event.ticket);
        updateView((before) => showEvent(before, event));
      }),
      subscribeLocalSale((sale) => updateView((before) => showSale(before, sale))),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [isUnpaired, updateView]);

  // Removes the order from the display after some time. Each event for the order starts that time
  // again, even if nothing has changed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the order counts
  useEffect(() => {
    const ms = timeUntilCleared(view);
    if (ms === null) return;
    const timer = setTimeout(() => setView(clearOrder), ms);
    return () => clearTimeout(timer);
  }, [view.order]);

  // Doesn't update `heardAt`: queue events may come from any till of the branch, not only from the
  // one that this display follows.
  const changeQueue = useCallback(
    (next: (before: QueueLists) => QueueLists) =>
      setView(({ queue, order }) => ({ queue: next(queue), order })),
    [],
  );
  // A device that is only a display doesn't show the queue here.
  useQueue(isViewOnly ? "" : getTerminal().branchId, MAX_DISPLAY_TICKETS, changeQueue);

  useEffect(() => {
    if (isUnpaired || isLive) return;
    return onWsMessage((message) => updateView((before) => showBackendMessage(before, message)));
  }, [isUnpaired, isLive, updateView]);

  useEffect(() => {
    if (isUnpaired || isLive) return;
    const isNeeded = () =>
      Date.now() - lastUpdateAt.current > DISPLAY_STALE_MS && !(isViewOnly && hasTillEvent.current);
    const poll = async () => {
      const branchId = getTerminal().branchId;
      if (branchId === "" || !isNeeded()) return;
      const code = pairedId && (await resolvePairedKasirCode(branchId, pairedId));
      const newestSale = await loadNewestOpenSale(branchId, code);
      // Checked again, because an event may have arrived during the request. If only the event
      // stream was opened meanwhile, the order is still needed: the stream doesn't repeat earlier
      // events.
      if (!isNeeded() || !newestSale || newestSale.lines.length === 0) return;
      setView(({ queue }) => ({ queue, order: newestSale }));
    };
    poll().catch(logAndReturn("read the customer display's content"));
    return callRepeatedly(POLL_MS, poll);
  }, [isUnpaired, isViewOnly, isLive, pairedId]);

  return { view, isLive, heardAt };
}

/** Whether the terminal's event stream is connected. */
function useIsStreamOpen(terminalId: string): boolean {
  const [isOnline, setIsOnline] = useState(false);
  useEffect(
    () =>
      subscribeSseFeed(terminalFeedId(terminalId), (status) => setIsOnline(status === "online")),
    [terminalId],
  );
  return isOnline;
}
