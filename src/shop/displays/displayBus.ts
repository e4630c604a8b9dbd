/**
 * What customers are shown, on this device and on others. It listens to the others only while a
 * display of this device does.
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
 * Other devices have been shown an order of this one's. They must hear what becomes of it, also when that happens while
 * nobody can be reached.
 */
let hasShown = false;

const transport = {
  onEvent: showOnThisDevice,
  onLive: () => liveListeners.notify(isDisplayLive()),
  onBeat: beatListeners.notify,
  isWanted: () => hasShown || !listeners.isEmpty(),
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
 * Ends the connections unless a display needs them. A cashier's device has none and keeps what its
 * first sale has opened, until the session ends.
 */
export function closeUnwatchedDisplay(): void {
  if (!listeners.isEmpty()) return;
  if (hasShown) publishDisplayOrder(NO_TICKET, [], 0, "open");
  hasShown = false;
  stream.end();
  socket.close();
}

/** Called whenever other devices can be reached again, and then every 30 seconds. */
export const onDisplayBeat = beatListeners.subscribe;

/** Shows the event here at once, and on other devices as far as they can be reached now. */
export function publishDisplay(event: DisplayEvent): void {
  if (event.type === "order" && event.items.length > 0) hasShown = true;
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

/** When something was shown last, in milliseconds; 0 before the first time. */
export function getLastDisplayAt(): number {
  return lastDisplayAt;
}

/** Older than this, what a display shows counts as stale. */
export const DISPLAY_STALE_MS = 30_000;

/** How old data of that time are, in milliseconds; -1 for no time. */
export function dataAgeMs(time: number | string, now = Date.now()): number {
  const moment = typeof time === "number" ? time : Date.parse(time);
  return moment > 0 && Number.isFinite(moment) ? Math.max(0, Math.floor(now - moment)) : -1;
}

/** Whether news of other devices can arrive. */
export function isDisplayLive(): boolean {
  return socket.isLive() || stream.isLive();
}

/** The listener hears at once, and then again and again, whether news can arrive. */
export function subscribeDisplayLive(listener: (isLive: boolean) => void): Unsubscribe {
  const unsubscribe = liveListeners.subscribe(listener);
  callListener(listener, isDisplayLive());
  return unsubscribe;
}

/** For when the device may have become the display of another terminal. */
export function refreshDisplayTransport(): void {
  if (!listeners.isEmpty()) stream.follow();
}
