import type { Socket } from "../../src/backend/realtime/socketConnection";

/** A websocket that a test controls. `sent`: all that the app has sent. */
export class ScriptedSocket implements Socket {
  onopen: (() => void) | null = null;
  onclose: (() => void) | null = null;
  onerror: (() => void) | null = null;
  onmessage: ((event: { data: unknown }) => void) | null = null;
  readyState: Socket["readyState"] = 0;
  sent: unknown[] = [];

  constructor(readonly url: string) {}

  open(): void {
    this.readyState = 1;
    this.onopen?.();
  }

  receive(frame: unknown): void {
    this.onmessage?.({ data: typeof frame === "string" ? frame : JSON.stringify(frame) });
  }

  /** Closes the connection, as if the server had closed it or couldn't be reached. */
  lose(): void {
    this.readyState = 3;
    this.onclose?.();
  }

  send(text: string): void {
    this.sent.push(JSON.parse(text));
  }

  /** Begins to close, but never calls `onclose`, as on a dead network. */
  close(): void {
    this.readyState = 2;
  }
}

/**
 * Creates websockets that are controlled by a test instead of a server. `sockets`: all that the app
 * has opened, oldest first.
 */
export function createScriptedSockets() {
  const sockets: ScriptedSocket[] = [];
  return {
    sockets,
    openSocket: (url: string) => {
      const socket = new ScriptedSocket(url);
      sockets.push(socket);
      return socket;
    },
    last: () => {
      const socket = sockets.at(-1);
      if (!socket) throw new Error("No socket was opened.");
      return socket;
    },
  };
}
