import { getApiMode } from "../../backend/api/apiMode";
import { createSilenceDetector } from "../../backend/realtime/lifeSigns";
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
  owner: {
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
  let link: SocketConnection | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let tries = 0;
  let isLive = false;
  let waiting: DisplayEvent | undefined;
  const life = createSilenceDetector();

  function open(): void {
    if (link || getApiMode() !== "real") return;
    const url = getWsUrl();
    if (url === "") return;
    logIfItFails("open the display's channel", () => {
      link = openConnection(
        url,
        {
          onOpen: () => {
            tries = 0;
            life.noteOpen();
            if (waiting) link?.send(stamp(waiting));
            waiting = undefined;
            setLive(true);
            owner.onBeat();
          },
          onFrame: (frame) => {
            if (frame.type === "PONG") life.notePong();
            const event = readDisplayFrame(frame);
            if (event) owner.onEvent(event);
          },
          onEnd: () => {
            link = undefined;
            setLive(false);
            retry();
          },
          heartbeat: () => {
            if (life.isConnDead()) return null;
            owner.onBeat();
            return stamp({ type: "PING" });
          },
        },
        openSocket,
      );
    });
  }

  function retry(): void {
    if (timer !== undefined || !owner.isWanted()) return;
    tries += 1;
    timer = setTimeout(() => {
      timer = undefined;
      open();
    }, retryDelayMs(tries));
  }

  function setLive(next: boolean): void {
    if (next === isLive) return;
    isLive = next;
    owner.onLive();
  }

  return {
    open,
    send: (event) => {
      if (link?.isOpen()) link.send(stamp(event));
      else if (event.type === "order") waiting = event;
    },
    close: () => {
      clearTimeout(timer);
      timer = undefined;
      tries = 0;
      link?.drop();
      link = undefined;
      waiting = undefined;
      setLive(false);
    },
    isLive: () => isLive,
  };
}

const stamp = (frame: object) => ({ ...frame, terminal: getTerminal().terminalCode });
