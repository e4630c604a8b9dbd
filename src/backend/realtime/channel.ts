import type { JsonRecord } from "../../base/reading";
import { retryDelayMs } from "../../base/retryDelay";
import { createLifeSigns } from "./lifeSigns";
import { type OpenSocket, openLink, type SocketLink } from "./socketLink";

const MAX_TRIES = 12;
const JITTER_MS = 500;
const SLOW_RETRY_MS = 60_000;
/** A server in trouble may take each connection and drop it. Only one that has lasted counts as back. */
const STEADY_MS = 30_000;
/** What the backend has kept for the device comes with the first words of a connection. */
const CATCH_UP_MS = 5000;
const PING = { type: "PING", payload: {} };

/** What a channel needs of the device that it runs on. */
export type ChannelDevice = {
  openSocket: OpenSocket;
  /** Whether the device talks to a backend at all. */
  hasBackend: () => boolean;
  isActive: () => boolean;
  isNetworkUp: () => Promise<boolean>;
  /** From 0 up to, but not including, 1. */
  random: () => number;
};

export type ChannelOwner = {
  /** Asked anew for each connection; without an address there is none. */
  getUrl: () => string;
  /** `awayMs`: how long nothing was heard before, for a message that may have waited; else 0. */
  onMessage: (frame: JsonRecord, awayMs: number) => void;
  /** The connection has opened or closed. */
  onStatus: () => void;
  /** The channel may have given up, or may have come back from that. */
  onIdle: () => void;
  /** Open again, after at least one try that failed: the device has missed what happened meanwhile. */
  onReconnect: () => void;
};

export type Channel = {
  /** Leaves a channel alone that is open or on its way. */
  start: () => void;
  stop: () => void;
  /** Call it when the app comes to the front: a channel that has given up, or couldn't try in the background, tries at once. */
  revive: () => void;
  isOpen: () => boolean;
  /** From a lost connection, or a try in vain, until one succeeds. */
  hasFailed: () => boolean;
  /** From the twelfth try in vain until one succeeds. */
  hasGivenUp: () => boolean;
};

/**
 * Keeps a connection to the backend: comes back after each loss and waits longer from try to try. After
 * twelve it counts as given up, and tries once a minute: a till is in front all day, and nobody touches
 * the screen in the kitchen.
 */
export function createChannel(owner: ChannelOwner, device: ChannelDevice): Channel {
  // At most one of these is there at any time.
  let probe: object | undefined;
  let link: SocketLink | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Tries since the last connection that opened. */
  let tries = 0;
  /** The same since the last one that has lasted: each that opens has the device catch up. */
  let losses = 0;
  let openedAt = Number.POSITIVE_INFINITY;
  /** When something was last heard that hadn't waited. */
  let heardAt = Number.NEGATIVE_INFINITY;
  let awayMs = 0;
  let isSlow = false;
  /** The last try fell due in the background, where none is made. */
  let isOverdue = false;
  const life = createLifeSigns();

  const isResting = () => !probe && !link && timer === undefined;

  async function open(): Promise<void> {
    if (!device.hasBackend()) return;
    isOverdue = !device.isActive();
    if (isOverdue) return retry();
    const url = owner.getUrl();
    if (url === "") return;
    const own = {};
    probe = own;
    const isUp = await device.isNetworkUp();
    // Stopped meanwhile, and perhaps started anew.
    if (probe !== own) return;
    probe = undefined;
    if (isUp) connect(url);
    else retry();
  }

  function connect(url: string): void {
    try {
      link = openLink(
        url,
        {
          onOpen: () => {
            openedAt = Date.now();
            awayMs = openedAt - heardAt;
            life.noteOpen();
            noteOpen();
          },
          onFrame: (frame) => {
            const now = Date.now();
            // A connection that is soon lost again may have brought only a part of what waits.
            if (now - openedAt >= CATCH_UP_MS) {
              heardAt = now;
              awayMs = 0;
            }
            if (frame.type === "PONG") life.notePong();
            else owner.onMessage(frame, awayMs);
          },
          onEnd: () => {
            link = undefined;
            if (Date.now() - openedAt >= STEADY_MS) losses = 0;
            openedAt = Number.POSITIVE_INFINITY;
            retry();
            owner.onStatus();
          },
          heartbeat: () => (life.isConnDead() ? null : PING),
        },
        device.openSocket,
      );
    } catch {
      retry();
    }
  }

  function noteOpen(): void {
    const isReconnect = tries > 0;
    beginAnew();
    owner.onIdle();
    if (isReconnect) owner.onReconnect();
    owner.onStatus();
  }

  function beginAnew(): void {
    tries = 0;
    isSlow = false;
  }

  function retry(): void {
    isSlow = tries >= MAX_TRIES;
    if (!isSlow) tries += 1;
    losses += 1;
    const delayMs = isSlow ? SLOW_RETRY_MS : retryDelayMs(losses);
    timer = setTimeout(
      () => {
        timer = undefined;
        void open();
      },
      delayMs + Math.floor(device.random() * JITTER_MS),
    );
    owner.onIdle();
  }

  function revive(): void {
    if (!(isSlow || isOverdue) || timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    void open();
  }

  function start(): void {
    if (isSlow) revive();
    else if (isResting()) void open();
  }

  return {
    start,
    stop: () => {
      probe = undefined;
      link?.drop();
      link = undefined;
      clearTimeout(timer);
      timer = undefined;
      losses = 0;
      openedAt = Number.POSITIVE_INFINITY;
      heardAt = Number.NEGATIVE_INFINITY;
      beginAnew();
    },
    revive,
    isOpen: () => link?.isOpen() ?? false,
    hasFailed: () => tries > 0,
    hasGivenUp: () => isSlow,
  };
}
