/**
 * Tells whether the event streams are connected. Several clients may read the same stream. Together
 * they are a feed, which has the best status of its clients.
 */

import { callListener, createListeners, type Unsubscribe } from "../../base/listeners";

export type SseStatus = "offline" | "connecting" | "online";

type FeedClient = { getStatus: () => SseStatus; getFeedId: () => string };

const runningClients = new Set<FeedClient>();
const feedStatuses = new Map<string, SseStatus>();
const feedListeners = createListeners<[feedId: string, status: SseStatus]>();
const anyOnlineListeners = createListeners<[boolean]>();

export const terminalFeedId = (terminalId: string) => `term:${terminalId.trim()}`;
export const queueFeedId = (branchId: string) => `queue:${branchId.trim()}`;

export function getSseFeedStatus(feedId: string): SseStatus {
  return feedStatuses.get(feedId) ?? "offline";
}

/** Calls the listener with the feed's status: now, and after each change. */
export function subscribeSseFeed(
  feedId: string,
  listener: (status: SseStatus) => void,
): Unsubscribe {
  const unsubscribe = feedListeners.subscribe((changed, status) => {
    if (changed === feedId) listener(status);
  });
  callListener(listener, getSseFeedStatus(feedId));
  return unsubscribe;
}

/**
 * Calls the listener with whether any stream is connected: now, and each time that a client's
 * status changes.
 */
export function subscribeSseStatus(listener: (isLive: boolean) => void): Unsubscribe {
  const unsubscribe = anyOnlineListeners.subscribe(listener);
  callListener(listener, isAnyOnline());
  return unsubscribe;
}

export function addFeedClient(client: FeedClient): void {
  runningClients.add(client);
  updateFeedStatus(client);
}

export function removeFeedClient(client: FeedClient): void {
  runningClients.delete(client);
  updateFeedStatus(client);
}

export function updateFeedStatus(client: FeedClient): void {
  anyOnlineListeners.notify(isAnyOnline());
  const feedId = client.getFeedId();
  if (feedId === "") return;
  const status = statusOf(feedId);
  if (feedStatuses.get(feedId) === status) return;
  feedStatuses.set(feedId, status);
  feedListeners.notify(feedId, status);
}

function statusOf(feedId: string): SseStatus {
  const statuses = [...runningClients]
    .filter((client) => client.getFeedId() === feedId)
    .map((client) => client.getStatus());
  if (statuses.includes("online")) return "online";
  return statuses.includes("connecting") ? "connecting" : "offline";
}

const isAnyOnline = () => [...runningClients].some((client) => client.getStatus() === "online");
