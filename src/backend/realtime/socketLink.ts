import { ignoreFailure } from "../../base/failures";
import { isRecord, type JsonRecord, parseJson } from "../../base/reading";
import { noteHeard } from "../api/reach";

const HEARTBEAT_MS = 30_000;

/** Some networks take a connection and never finish it. */
const CONNECT_MS = 15_000;

export type Socket = Pick<
  WebSocket,
  "onopen" | "onmessage" | "onclose" | "onerror" | "readyState" | "send" | "close"
>;
export type OpenSocket = (url: string) => Socket;

/** Throws for a mistyped address, which would end the whole app on Android. */
export const openWebSocket: OpenSocket = (url) => new WebSocket(new URL(url).href);

export type SocketLink = {
  isOpen: () => boolean;
  send: (frame: object) => void;
  /** Ends it without a word to its owner. */
  drop: () => void;
};

export type LinkOwner = {
  onOpen: () => void;
  onFrame: (frame: JsonRecord) => void;
  /** Told once, whatever ended the connection. */
  onEnd: () => void;
  /** What to send every 30 seconds; null when the connection is dead. */
  heartbeat: () => object | null;
};

/** One websocket connection. After its end its owner hears nothing more. Throws when there can't be one. */
export function openLink(url: string, owner: LinkOwner, openSocket: OpenSocket): SocketLink {
  const socket = openSocket(url);
  let timer: ReturnType<typeof setInterval> | undefined;
  const connecting = setTimeout(end, CONNECT_MS);
  let isOver = false;

  const isOpen = () => !isOver && socket.readyState === 1;
  const send = (frame: object) =>
    ignoreFailure("send to a live channel", () => socket.send(JSON.stringify(frame)));

  function drop(): void {
    isOver = true;
    clearTimeout(connecting);
    clearInterval(timer);
    ignoreFailure("close a live channel", () => socket.close());
  }

  // A dead connection may take a minute to confirm that it was closed. Nobody waits for that.
  function end(): void {
    if (isOver) return;
    drop();
    owner.onEnd();
  }

  function beat(): void {
    const frame = owner.heartbeat();
    if (frame) send(frame);
    else end();
  }

  socket.onopen = () => {
    // Android can't close a socket that is still connecting: it opens all the same.
    if (isOver) return drop();
    clearTimeout(connecting);
    timer = setInterval(beat, HEARTBEAT_MS);
    owner.onOpen();
    noteHeard();
  };
  socket.onmessage = ({ data }) => {
    const frame = isOver ? null : parseFrame(data);
    if (!frame) return;
    owner.onFrame(frame);
    noteHeard();
  };
  socket.onclose = end;
  socket.onerror = end;
  return { isOpen, send, drop };
}

function parseFrame(data: unknown): JsonRecord | null {
  const frame = parseJson(String(data));
  return isRecord(frame) ? frame : null;
}
