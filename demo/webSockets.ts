import type { Server } from "node:http";
import { type WebSocket, WebSocketServer } from "ws";
import { isRecord, type JsonRecord, readRecord, readText } from "../src/base/reading";
import type { MerchantEvent } from "./events";
import type { Faults } from "./faults";
import type { DemoKitchen } from "./kitchen";
import type { Merchant } from "./merchant";
import { ok, type Route, refuse } from "./route";

const DEVICE_PATH = "/";
const SELF_ORDER_PATH = "/wss-self-order";

type LiveChannels = {
  /** Returns the number of open connections. */
  count: () => number;
  /** Closes every connection, as a lost network does. Devices can connect again. */
  cut: () => void;
};

/**
 * Accepts the websockets of the merchant's devices. A device doesn't say which terminal it is. So
 * each one gets the messages for all terminals and picks out its own. Messages for customer
 * displays are left out: event streams send them.
 */
export function acceptWebSockets(
  server: Server,
  { events }: Merchant,
  kitchen: DemoKitchen,
  faults: Faults,
): LiveChannels {
  const channels: Record<string, Set<WebSocket>> = {
    [DEVICE_PATH]: new Set(),
    [SELF_ORDER_PATH]: new Set(),
  };
  const webSocketServer = new WebSocketServer({ noServer: true });

  server.on("upgrade", (request, connection, head) => {
    const channel = channels[new URL(`http://demo${request.url}`).pathname];
    if (!channel || faults.isUnreachable()) {
      connection.destroy();
      return;
    }
    webSocketServer.handleUpgrade(request, connection, head, (socket) => {
      channel.add(socket);
      if (channel === channels[DEVICE_PATH]) {
        for (const payload of kitchen.recentTickets()) {
          socket.send(JSON.stringify({ type: "KITCHEN_TICKET", payload }));
        }
      }
      socket.on("close", () => channel.delete(socket));
      socket.on("error", () => socket.terminate());
      socket.on("message", (data) => {
        const { terminal, type, ...payload } = parseMessage(String(data));
        if (type === "PING") socket.send(JSON.stringify({ type: "PONG", payload: {} }));
        const event = { type: readText(type), terminalId: readText(terminal), payload };
        if (isForDisplay(event)) events.publish(event);
      });
    });
  });

  events.subscribe((event) => {
    if (isForDisplay(event)) return;
    const { terminalId, branchId, ...message } = event;
    const channel = channels[/self/i.test(event.type) ? SELF_ORDER_PATH : DEVICE_PATH];
    for (const socket of channel ?? []) socket.send(JSON.stringify(message));
  });

  return {
    count: () => Object.values(channels).reduce((sum, { size }) => sum + size, 0),
    cut: () => {
      for (const channel of Object.values(channels)) {
        for (const socket of channel) socket.terminate();
      }
    },
  };
}

/**
 * Whether the event is for customer displays or queue boards, which get it from an event stream. It
 * isn't sent to websockets: staff devices would take an "order" event for a new online order.
 */
function isForDisplay({ type, terminalId }: MerchantEvent): boolean {
  return !!terminalId && ["order", "call", "ready"].includes(type);
}

function parseMessage(text: string): JsonRecord {
  try {
    return readRecord(JSON.parse(text));
  } catch {
    return {};
  }
}

/** Sends any event to the merchant's devices, for developers and people who try the app. */
export const publishEventRoute: Route = {
  method: "POST",
  path: "demo/events",
  handle({ body }, { events }) {
    if (!isRecord(body) || typeof body.type !== "string" || body.type === "") {
      return refuse(400, "TYPE_MISSING", "Every event is a JSON object with a type.");
    }
    events.publish({ ...body, type: body.type, payload: readRecord(body.payload) });
    return ok({});
  },
};
