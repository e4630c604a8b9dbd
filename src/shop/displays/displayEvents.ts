import type { SseEvent } from "../../backend/realtime/sseParser";
import {
  isRecord,
  type JsonRecord,
  readList,
  readRecord,
  readText,
  readWhole,
} from "../../base/reading";
import { parseQueuePayload, readTicket } from "./queuePayload";

/** `price`: the price of one piece. */
export type DisplayLine = { name: string; qty: number; price: number };

/** An event for customer displays: about an order, or about a number that is ready or called. */
export type DisplayEvent =
  | {
      type: "order";
      /**
       * The sales number, or another text that names the order; `NO_TICKET` if it has no number
       * yet.
       */
      ticket: string;
      /**
       * May be empty, for example if the event is only about a number that is new in the kitchen.
       */
      items: DisplayLine[];
      total?: number;
      /** The amount to pay now, or that was just paid. Missing if it is the whole total. */
      due?: number;
      /** The discounts by which `total` is already reduced. */
      discount?: number;
      /** "open", "paid" or another word of the backend. */
      status?: string;
      clientId?: string;
    }
  | { type: "call" | "ready"; ticket: string };

/**
 * The `ticket` of an order without a number. An event with this ticket and without lines says that
 * the till has no open order any more.
 */
export const NO_TICKET = "-";

const MAX_QUEUE_TICKETS = 6;

/**
 * Reads an event from the display's websocket, as other devices or the backend send it. Returns
 * null for messages that displays don't need.
 */
export function readDisplayFrame(frame: JsonRecord): DisplayEvent | null {
  const { type, ticket } = frame;
  const items = readLines(frame.items);
  if (type === "DISPLAY_ORDER") {
    const name = readText(ticket).trim();
    return name !== "" && items.length > 0 ? createOrderEvent(name, items, frame) : null;
  }
  if (typeof ticket !== "string") return null;
  if (type === "call" || type === "ready") return { ...frame, type, ticket };
  const isOrder = type === "order" && (items.length > 0 || ticket === NO_TICKET);
  return isOrder ? createOrderEvent(ticket, items, frame) : null;
}

/**
 * Turns an event of a terminal's stream into the events for a customer display. Returns an empty
 * list if displays don't need it.
 */
export function readStreamEvent(event: Pick<SseEvent, "type" | "data">): DisplayEvent[] {
  const { type, data } = unwrapEvent(event);
  const ticket = readTicket(data);
  if (type === "call" || type === "ready") return ticket === "" ? [] : [{ type, ticket }];

  const { preparing, ready } = parseQueuePayload(data);
  if (type.includes("queue") && preparing.length + ready.length > 0) {
    return [
      ...preparing.slice(0, MAX_QUEUE_TICKETS).map((each) => createOrderEvent(each, [])),
      ...ready
        .slice(0, MAX_QUEUE_TICKETS)
        .map((each): DisplayEvent => ({ type: "ready", ticket: each })),
    ];
  }

  const items = readLines(data.items);
  const isForDisplay = items.length > 0 || /display|order|cart|payment|qr/.test(type);
  if (ticket === "" || !isForDisplay) return [];
  const clientId = readText(data.client_id ?? data.clientId).trim();
  return [{ ...createOrderEvent(ticket, items, data), ...(clientId && { clientId }) }];
}

/**
 * Finds the type and data of an event. Some events contain another one, which has the real type and
 * data.
 */
function unwrapEvent({ type, data }: Pick<SseEvent, "type" | "data">) {
  const isEnvelope = isRecord(data) && typeof data.type === "string" && "data" in data;
  return isEnvelope
    ? { type: readText(data.type).toLowerCase(), data: readRecord(data.data) }
    : { type: type.toLowerCase(), data: readRecord(data) };
}

function createOrderEvent(
  ticket: string,
  items: DisplayLine[],
  data: JsonRecord = {},
): DisplayEvent {
  const { total, due, discount, status } = data;
  return {
    type: "order",
    ticket,
    items,
    ...(typeof total === "number" && { total }),
    ...(typeof due === "number" && { due }),
    ...(typeof discount === "number" && { discount }),
    ...(typeof status === "string" && { status }),
  };
}

function readLines(value: unknown): DisplayLine[] {
  return readList(value)
    .map(readRecord)
    .flatMap(({ name, qty, price }) =>
      typeof name === "string"
        ? [{ name, qty: Math.max(1, readWhole(qty)), price: readWhole(price) }]
        : [],
    );
}
