import { subscribeTerminalEvents } from "../../backend/realtime/eventStreams";
import { subscribeSseFeed, terminalFeedId } from "../../backend/realtime/sseFeeds";
import type { Unsubscribe } from "../../base/listeners";
import { type DisplayEvent, readStreamEvent } from "./displayEvents";
import { isBackendConfigured, resolveDisplaySseTerminalId } from "./displaySource";

type DisplayStream = {
  /**
   * Connects to the events of the terminal that this device shows. Ends the connection to any other
   * terminal.
   */
  follow: () => void;
  end: () => void;
  isLive: () => boolean;
};

/** Creates the connection through which the backend sends events of the shown terminal. */
export function createDisplayStream(handlers: {
  onEvent: (event: DisplayEvent) => void;
  /** Called when `isLive` has changed. */
  onLive: () => void;
}): DisplayStream {
  let shownTerminalId = "";
  let stops: Unsubscribe[] = [];
  let isLive = false;

  function follow(): void {
    const terminalId = resolveDisplaySseTerminalId();
    const nextTerminalId = isBackendConfigured(terminalId) ? terminalId : "";
    if (nextTerminalId === shownTerminalId) return;
    end();
    if (nextTerminalId === "") return;
    shownTerminalId = nextTerminalId;
    stops = [
      subscribeSseFeed(terminalFeedId(nextTerminalId), (status) => setLive(status === "online")),
      subscribeTerminalEvents(nextTerminalId, (event) =>
        readStreamEvent(event).forEach(handlers.onEvent),
      ),
    ];
  }

  function end(): void {
    shownTerminalId = "";
    for (const stop of stops) stop();
    stops = [];
    setLive(false);
  }

  function setLive(next: boolean): void {
    if (next === isLive) return;
    isLive = next;
    handlers.onLive();
  }

  return { follow, end, isLive: () => isLive };
}
