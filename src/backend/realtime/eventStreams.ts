import type { Unsubscribe } from "../../base/listeners";
import { apiUrl } from "../../session/server";
import { ApiPath, fillPath } from "../api/apiPath";
import { SseClient, type SseClientOptions } from "./sseClient";
import { queueFeedId, terminalFeedId } from "./sseFeeds";
import type { SseEvent } from "./sseParser";

type StreamOptions = Pick<SseClientOptions, "onStatus" | "pollMs">;

/** Calls `onMessage` with each event of a terminal. Returns a function that closes the stream. */
export function subscribeTerminalEvents(
  terminalId: string,
  onMessage: (event: SseEvent) => void,
  options: StreamOptions = {},
): Unsubscribe {
  const feedId = terminalFeedId(terminalId);
  return openStream(ApiPath.terminalEvents, terminalId, { ...options, onMessage, feedId });
}

/**
 * Calls `onMessage` with each event of a branch's queue. Returns a function that closes the stream.
 */
export function subscribeQueueEvents(
  branchId: string,
  onMessage: (event: SseEvent) => void,
  options: StreamOptions = {},
): Unsubscribe {
  const feedId = queueFeedId(branchId);
  return openStream(ApiPath.queueEvents, branchId, { ...options, onMessage, feedId });
}

function openStream(path: string, id: string, options: SseClientOptions): Unsubscribe {
  const filled = fillPath(path, { id: id.trim() });
  const client = new SseClient(filled && apiUrl(filled), options);
  client.start();
  return () => client.stop();
}
