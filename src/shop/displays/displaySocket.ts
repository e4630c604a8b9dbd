import { getApiMode } from "../../backend/api/apiMode";
import { createLifeSigns } from "../../backend/realtime/lifeSigns";
import { openLink, openWebSocket, type SocketLink } from "../../backend/realtime/socketLink";
import { ignoreFailure } from "../../base/failures";
import { retryDelayMs } from "../../base/retryDelay";
import { getTerminal } from "../../session/binding";
import { getWsUrl } from "../../session/server";
import { type DisplayEvent, readDisplayFrame } from "./displayEvents";

type DisplaySocket = {
  /** Connects, unless that has happened. */
  open: () => void;
  /**
   * Sends the event if the connection is open. Of those that come before, only the latest order goes out
   * then: it is what the guest is asked for.
   */
  send: (event: DisplayEvent) => void;
  close: () => void;
  isLive: () => boolean;
};

/** The connection by which devices show each other's orders. */
export function createDisplaySocket(
  owner: {
    onEvent: (event: DisplayEvent) => void;
    /** `isLive` has changed. */
    onLive: () => void;
    /** There is a connection, which is looked after every 30 seconds. */
    onBeat: () => void;
    /** Whether a lost connection is made again. */
    isWanted: () => boolean;
  },
  openSocket = openWebSocket,
): DisplaySocket {
  let link: SocketLink | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let tries = 0;
  let isLive = false;
  let waiting: DisplayEvent | undefined;
  const life = createLifeSigns();

  function open(): void {
    if (link || getApiMode() !== "real") return;
    const url = getWsUrl();
    if (url === "") return;
    ignoreFailure("open the display's channel", () => {
      link = openLink(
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
