import { getApiMode } from "../../backend/api/apiMode";
import { createSilenceDetector } from "../../backend/realtime/silenceDetector";
import {
  openConnection,
  openWebSocket,
  type SocketConnection,
} from "../../backend/realtime/socketConnection";
import { logIfItFails } from "../../base/failures";
import { retryDelayMs } from "../../base/retryDelay";
import { getTerminal } from "../../session/binding";
import { getWsUrl } from "../../session/server";
import { type DisplayEvent, readDisplayFrame } from "./displayEvents";

type DisplaySocket = {
  /** Connects, unless there is a connection already. */
  open: () => void;
  /**
   * Sends the event. If the connection isn't open yet, only the latest order is sent once it opens:
   * that is what the guest has to pay.
   */
  send: (event: DisplayEvent) => void;
  close: () => void;
  isLive: () => boolean;
};

/** Creates the connection through which devices show each other's orders. */
export function createDisplaySocket(
  handlers: {
    onEvent: (event: DisplayEvent) => void;
    /** Called when `isLive` has changed. */
    onLive: () => void;
    /** Called when the connection opens, and then every 30 seconds. */
    onBeat: () => void;
    /** Whether a lost connection should be restored. */
    isWanted: () => boolean;
  },
  openSocket = openWebSocket,
): DisplaySocket {
  let connection: SocketConnection | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let tries = 0;
  let isLive = false;
  let unsentOrder: DisplayEvent | undefined;
  const silenceDetector = createSilenceDetector();

  function open(): void {
    if (connection || getApiMode() !== "real") return;
    const url = getWsUrl();
    if (url === "") return;
    logIfItFails("open the display's channel", () => {
      connection = openConnection(
        url,
        {
          onOpen: () => {
            tries = 0;
            silenceDetector.noteOpen();
            if (unsentOrder) connection?.send(withTerminal(unsentOrder));
            unsentOrder = undefined;
            setLive(true);
            handlers.onBeat();
          },
          onFrame: (frame) => {
            if (frame.type === "PONG") silenceDetector.notePong();
            const event = readDisplayFrame(frame);
            if (event) handlers.onEvent(event);
          },
          onEnd: () => {
            connection = undefined;
            setLive(false);
            retry();
          },
          heartbeat: () => {
            if (silenceDetector.isConnDead()) return null;
            handlers.onBeat();
            return withTerminal({ type: "PING" });
          },
        },
        openSocket,
      );
    });
  }

  function retry(): void {
    if (timer !== undefined || !handlers.isWanted()) return;
    tries += 1;
    timer = setTimeout(() => {
      timer = undefined;
      open();
    }, retryDelayMs(tries));
  }

  function setLive(next: boolean): void {
    if (next === isLive) return;
    isLive = next;
    handlers.onLive();
  }

  return {
    open,
    send: (event) => {
      if (connection?.isOpen()) connection.send(withTerminal(event));
      else if (event.type === "order") unsentOrder = event;
    },
    close: () => {
      clearTimeout(timer);
      timer = undefined;
      tries = 0;
      connection?.drop();
      connection = undefined;
      unsentOrder = undefined;
      setLive(false);
    },
    isLive: () => isLive,
  };
}

const withTerminal = (frame: object) => ({ ...frame, terminal: getTerminal().terminalCode });
