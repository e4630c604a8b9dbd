import type { Socket } from "../../src/backend/realtime/socketLink";

/** A websocket that does what a test tells it to, and keeps what was sent. */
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

  /** The other side has closed it, or could never be reached. */
  lose(): void {
    this.readyState = 3;
    this.onclose?.();
  }

  send(text: string): void {
    this.sent.push(JSON.parse(text));
  }

  /** As on a dead network, where nothing confirms it. */
  close(): void {
    this.readyState = 2;
  }
}

/** Every socket that was opened, oldest first. */
export function scriptSockets() {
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
