/**
 * Sends orders and called numbers to customer displays, on this device and on others. Also receives
 * the events of other devices, for the displays on this device.
 */

import { callListener, createListeners, type Unsubscribe } from "../../base/listeners";
import { type DisplayEvent, type DisplayLine, NO_TICKET } from "./displayEvents";
import { createDisplaySocket } from "./displaySocket";
import { createDisplayStream } from "./displayStream";

const listeners = createListeners<[DisplayEvent]>();
const liveListeners = createListeners<[isLive: boolean]>();
const beatListeners = createListeners();
let lastDisplayAt = 0;

/**
 * Whether this device has sent an order to other devices. If so, it reconnects after a lost
 * connection, so that they also get the end of that order.
 */
let hasSentOrder = false;

const transport = {
  onEvent: showOnThisDevice,
  onLive: () => liveListeners.notify(isDisplayLive()),
  onBeat: beatListeners.notify,
  isWanted: () => hasSentOrder || !listeners.isEmpty(),
};
const socket = createDisplaySocket(transport);
const stream = createDisplayStream(transport);

export function subscribeDisplay(listener: (event: DisplayEvent) => void): Unsubscribe {
  const unsubscribe = listeners.subscribe(listener);
  socket.open();
  stream.follow();
  return () => {
    unsubscribe();
    closeUnwatchedDisplay();
  };
}

/**
 * Ends the connections to other devices, unless a display is open on this device. Before that,
 * removes this device's order from the customer displays. Call it when the session ends: a till
 * that has sent an order stays connected until then.
 */
export function closeUnwatchedDisplay(): void {
  if (!listeners.isEmpty()) return;
  if (hasSentOrder) publishDisplayOrder(NO_TICKET, [], 0, "open");
  hasSentOrder = false;
  stream.end();
  socket.close();
}

/** Calls the listener when the websocket to other devices opens, and then every 30 seconds. */
export const onDisplayHeartbeat = beatListeners.subscribe;

/**
 * Shows the event on this device's displays, and sends it to other devices. Without a connection,
 * only the latest order is kept, and sent when the connection opens.
 */
export function publishDisplay(event: DisplayEvent): void {
  if (event.type === "order" && event.items.length > 0) hasSentOrder = true;
  showOnThisDevice(event);
  socket.open();
  socket.send(event);
}

export function publishDisplayOrder(
  ticket: string,
  items: DisplayLine[],
  total?: number,
  status?: string,
  { due = total, discount = 0 }: { due?: number | undefined; discount?: number } = {},
): void {
  publishDisplay({
    type: "order",
    ticket,
    items,
    ...(total !== undefined && { total }),
    ...(due !== total && { due }),
    ...(discount > 0 && { discount }),
    ...(status !== undefined && { status }),
  });
}

export function showOnThisDevice(event: DisplayEvent): void {
  lastDisplayAt = Date.now();
  listeners.notify(event);
}

/**
 * When the last event for displays was sent or received, in milliseconds since 1970; 0 if there was
 * none.
 */
export function getLastDisplayAt(): number {
  return lastDisplayAt;
}

/** After this time without an event, a display's data count as outdated. */
export const DISPLAY_STALE_MS = 30_000;

/** The age of data in milliseconds; -1 if `time` is 0 or isn't a time. */
export function dataAgeMs(time: number | string, now = Date.now()): number {
  const moment = typeof time === "number" ? time : Date.parse(time);
  return moment > 0 && Number.isFinite(moment) ? Math.max(0, Math.floor(now - moment)) : -1;
}

/** Whether events of other devices can arrive. */
export function isDisplayLive(): boolean {
  return socket.isLive() || stream.isLive();
}

/**
 * Calls the listener with `isDisplayLive()`, now and whenever a connection to other devices begins
 * or ends.
 */
export function subscribeDisplayLive(listener: (isLive: boolean) => void): Unsubscribe {
  const unsubscribe = liveListeners.subscribe(listener);
  callListener(listener, isDisplayLive());
  return unsubscribe;
}

/**
 * Connects to the events of the terminal whose orders this device is to show, if that is a
 * different one now. Does nothing unless a display is open on this device. Call it when the
 * device's pairing may have changed.
 */
export function refreshDisplayTransport(): void {
  if (!listeners.isEmpty()) stream.follow();
}
