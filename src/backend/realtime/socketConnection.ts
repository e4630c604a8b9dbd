import { logIfItFails } from "../../base/failures";
import { isRecord, type JsonRecord, parseJson } from "../../base/reading";
import { markBackendReachable } from "../api/backendReach";

const HEARTBEAT_MS = 30_000;

/**
 * How long a connection may take to open. Some networks accept a connection and never complete it.
 */
const CONNECT_TIMEOUT_MS = 15_000;

export type Socket = Pick<
  WebSocket,
  "onopen" | "onmessage" | "onclose" | "onerror" | "readyState" | "send" | "close"
>;
export type SocketOpener = (url: string) => Socket;

/**
 * Opens a websocket. Throws if the address is invalid. Without this check, Android would end the
 * whole app.
 */
export const openWebSocket: SocketOpener = (url) => new WebSocket(new URL(url).href);

export type SocketConnection = {
  isOpen: () => boolean;
  send: (frame: object) => void;
  /** Closes the connection without calling `onEnd`. */
  drop: () => void;
};

export type ConnectionHandlers = {
  onOpen: () => void;
  onFrame: (frame: JsonRecord) => void;
  /** Called once when the connection has ended, unless `drop` has closed it. */
  onEnd: () => void;
  /**
   * Called every 30 seconds. Returns the message to send, or null if the connection is dead and has
   * to be closed.
   */
  heartbeat: () => object | null;
};

/**
 * Opens a websocket connection. Throws if the address is invalid. If the server can't be reached,
 * `onEnd` is called instead. After `onEnd` or `drop`, no function of `handlers` is called any more.
 */
export function openConnection(
  url: string,
  handlers: ConnectionHandlers,
  openSocket: SocketOpener,
): SocketConnection {
  const socket = openSocket(url);
  let timer: ReturnType<typeof setInterval> | undefined;
  const connectTimer = setTimeout(endConnection, CONNECT_TIMEOUT_MS);
  let hasEnded = false;

  const isOpen = () => !hasEnded && socket.readyState === 1;
  const send = (frame: object) =>
    logIfItFails("send to a live channel", () => socket.send(JSON.stringify(frame)));

  function drop(): void {
    hasEnded = true;
    clearTimeout(connectTimer);
    clearInterval(timer);
    logIfItFails("close a live channel", () => socket.close());
  }

  // Ends the connection without waiting until the socket is closed: if the connection is dead, that
  // may take a minute.
  function endConnection(): void {
    if (hasEnded) return;
    drop();
    handlers.onEnd();
  }

  function sendHeartbeat(): void {
    const frame = handlers.heartbeat();
    if (frame) send(frame);
    else endConnection();
  }

  socket.onopen = () => {
    // `drop` was called while the socket was still connecting. Android can't close it then, and
    // opens it all the same.
    if (hasEnded) return drop();
    clearTimeout(connectTimer);
    timer = setInterval(sendHeartbeat, HEARTBEAT_MS);
    handlers.onOpen();
    markBackendReachable();
  };
  socket.onmessage = ({ data }) => {
    const frame = hasEnded ? null : parseFrame(data);
    if (!frame) return;
    handlers.onFrame(frame);
    markBackendReachable();
  };
  socket.onclose = endConnection;
  socket.onerror = endConnection;
  return { isOpen, send, drop };
}

function parseFrame(data: unknown): JsonRecord | null {
  const frame = parseJson(String(data));
  return isRecord(frame) ? frame : null;
}
