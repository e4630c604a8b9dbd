import type { JsonRecord } from "../../base/reading";
import { retryDelayMs } from "../../base/retryDelay";
import { createSilenceDetector } from "./silenceDetector";
import { openConnection, type SocketConnection, type SocketOpener } from "./socketConnection";

const MAX_TRIES = 12;
const JITTER_MS = 500;
/**
 * How long a connection must last until the pauses between tries are short again. A failing server
 * may accept each connection and close it immediately.
 */
const STEADY_MS = 30_000;
/**
 * For how long after its opening a connection may bring old messages, which the backend has kept
 * for the device.
 */
const CATCH_UP_MS = 5000;
const PING = { type: "PING", payload: {} };

/** What a channel needs from the device on which it runs. */
export type ChannelDevice = {
  openSocket: SocketOpener;
  /** Whether the app uses a backend at all. */
  hasBackend: () => boolean;
  isActive: () => boolean;
  isNetworkUp: () => Promise<boolean>;
  /** Returns a number from 0 up to, but not including, 1. */
  random: () => number;
};

export type ChannelHandlers = {
  /**
   * Returns the address. Called for each connection. If the address is empty, no connection is
   * opened.
   */
  getUrl: () => string;
  /**
   * `awayMs`: how old the message can be, because the backend may have kept it while the device was
   * offline. 0 if it is certainly new; infinite for the first messages after `start`.
   */
  onMessage: (frame: JsonRecord, awayMs: number) => void;
  /** Called when the connection has opened or closed, except by `stop`. */
  onStatus: () => void;
  /** Called when the result of `hasGivenUp` may have changed. */
  onIdle: () => void;
  /**
   * Called when the connection is open again after a loss or a failed try. The device may have
   * missed messages.
   */
  onReconnect: () => void;
};

export type Channel = {
  /**
   * Opens the connection. Does nothing if it is open, or if a try is under way or planned. If the
   * channel has given up, tries again immediately.
   */
  start: () => void;
  stop: () => void;
  /**
   * Tries again immediately if the channel has given up, or if a try was due while the app was in
   * the background. Call it when the app comes to the front.
   */
  revive: () => void;
  isOpen: () => boolean;
  /** Whether the connection was lost, or couldn't be opened, and hasn't been open since. */
  hasFailed: () => boolean;
  /**
   * Whether twelve retries in a row have failed. Retries without a network or in the background
   * count as failed. False again as soon as a connection opens.
   */
  hasGivenUp: () => boolean;
};

/**
 * Keeps a websocket connection to the backend. After a loss it connects again, with longer and
 * longer pauses between the tries. After twelve failed retries it counts as given up, but still
 * tries at least once a minute: nobody would restart it on a kitchen screen. While the app is in
 * the background, it opens no new connection.
 */
export function createChannel(handlers: ChannelHandlers, device: ChannelDevice): Channel {
  // At most one of these three is set at any time.
  let networkCheck: object | undefined;
  let connection: SocketConnection | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Failed tries and lost connections since a connection last opened, up to twelve. */
  let tries = 0;
  /**
   * Like `tries`, but counted since a connection last stayed open for a while (`STEADY_MS`). The
   * pauses between tries depend on this number. Otherwise a connection that opens and fails again
   * and again would make the device fetch missed data every few seconds.
   */
  let losses = 0;
  let openedAt = Number.POSITIVE_INFINITY;
  /**
   * When the last new message arrived. Messages in the first seconds of a connection don't count,
   * because the backend may have kept them for the device.
   */
  let lastMessageAt = Number.NEGATIVE_INFINITY;
  let awayMs = 0;
  let isSlow = false;
  /** Whether a try was due while the app was in the background, where the channel doesn't try. */
  let isOverdue = false;
  const silenceDetector = createSilenceDetector();

  const isStopped = () => !networkCheck && !connection && timer === undefined;

  async function open(): Promise<void> {
    if (!device.hasBackend()) return;
    isOverdue = !device.isActive();
    if (isOverdue) return scheduleRetry();
    const url = handlers.getUrl();
    if (url === "") return;
    const thisCheck = {};
    networkCheck = thisCheck;
    const isUp = await device.isNetworkUp();
    // The channel was stopped meanwhile, and perhaps started again.
    if (networkCheck !== thisCheck) return;
    networkCheck = undefined;
    if (isUp) connect(url);
    else scheduleRetry();
  }

  function connect(url: string): void {
    try {
      connection = openConnection(
        url,
        {
          onOpen: () => {
            openedAt = Date.now();
            awayMs = openedAt - lastMessageAt;
            silenceDetector.noteOpen();
            handleOpen();
          },
          onFrame: (frame) => {
            const now = Date.now();
            // The first messages may be old ones that the backend has kept. If this connection is
            // lost soon, the next connection brings the rest of them, so `lastMessageAt` stays as
            // it is.
            if (now - openedAt >= CATCH_UP_MS) {
              lastMessageAt = now;
              awayMs = 0;
            }
            if (frame.type === "PONG") silenceDetector.notePong();
            else handlers.onMessage(frame, awayMs);
          },
          onEnd: () => {
            connection = undefined;
            if (Date.now() - openedAt >= STEADY_MS) losses = 0;
            openedAt = Number.POSITIVE_INFINITY;
            scheduleRetry();
            handlers.onStatus();
          },
          heartbeat: () => (silenceDetector.isConnDead() ? null : PING),
        },
        device.openSocket,
      );
    } catch {
      scheduleRetry();
    }
  }

  function handleOpen(): void {
    const isReconnect = tries > 0;
    resetTries();
    handlers.onIdle();
    if (isReconnect) handlers.onReconnect();
    handlers.onStatus();
  }

  function resetTries(): void {
    tries = 0;
    isSlow = false;
  }

  function scheduleRetry(): void {
    isSlow = tries >= MAX_TRIES;
    if (!isSlow) tries += 1;
    losses += 1;
    timer = setTimeout(
      () => {
        timer = undefined;
        void open();
      },
      retryDelayMs(losses, device.random) + Math.floor(device.random() * JITTER_MS),
    );
    handlers.onIdle();
  }

  function revive(): void {
    if (!(isSlow || isOverdue) || timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    void open();
  }

  function start(): void {
    if (isSlow) revive();
    else if (isStopped()) void open();
  }

  return {
    start,
    stop: () => {
      networkCheck = undefined;
      connection?.drop();
      connection = undefined;
      clearTimeout(timer);
      timer = undefined;
      losses = 0;
      openedAt = Number.POSITIVE_INFINITY;
      lastMessageAt = Number.NEGATIVE_INFINITY;
      resetTries();
    },
    revive,
    isOpen: () => connection?.isOpen() ?? false,
    hasFailed: () => tries > 0,
    hasGivenUp: () => isSlow,
  };
}
