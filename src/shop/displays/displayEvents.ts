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

/** `price` is that of one unit. */
export type DisplayLine = { name: string; qty: number; price: number };

/** What a customer is shown: the order that is being rung up, or a ticket that is called. */
export type DisplayEvent =
  | {
      type: "order";
      /** A sales number or a label. */
      ticket: string;
      items: DisplayLine[];
      total?: number;
      /** What of it is to be paid now, or was, where that isn't all. */
      due?: number;
      /** What the total is less for, beside the fees that it has in it. */
      discount?: number;
      /** "open", "paid" or another word of the backend. */
      status?: string;
      clientId?: string;
    }
  | { type: "call" | "ready"; ticket: string };

/** What a till publishes for an order that has no number yet. Without lines, nothing is rung up any more. */
export const NO_TICKET = "-";

const MAX_QUEUE_TICKETS = 6;

/** What arrives over the display's websocket: the events of other devices, and the backend's own form. */
export function readDisplayFrame(frame: JsonRecord): DisplayEvent | null {
  const { type, ticket } = frame;
  const items = readLines(frame.items);
  if (type === "DISPLAY_ORDER") {
    const name = readText(ticket).trim();
    return name !== "" && items.length > 0 ? orderOf(name, items, frame) : null;
  }
  if (typeof ticket !== "string") return null;
  if (type === "call" || type === "ready") return { ...frame, type, ticket };
  const isOrder = type === "order" && (items.length > 0 || ticket === NO_TICKET);
  return isOrder ? orderOf(ticket, items, frame) : null;
}

/** What an event of a terminal's stream means for the display that follows the terminal. */
export function readStreamEvent(event: Pick<SseEvent, "type" | "data">): DisplayEvent[] {
  const { type, data } = unwrap(event);
  const ticket = readTicket(data);
  if (type === "call" || type === "ready") return ticket === "" ? [] : [{ type, ticket }];

  const { preparing, ready } = parseQueuePayload(data);
  if (type.includes("queue") && preparing.length + ready.length > 0) {
    return [
      ...preparing.slice(0, MAX_QUEUE_TICKETS).map((each) => orderOf(each, [])),
      ...ready
        .slice(0, MAX_QUEUE_TICKETS)
        .map((each): DisplayEvent => ({ type: "ready", ticket: each })),
    ];
  }

  const items = readLines(data.items);
  const isForDisplay = items.length > 0 || /display|order|cart|payment|qr/.test(type);
  if (ticket === "" || !isForDisplay) return [];
  const clientId = readText(data.client_id ?? data.clientId).trim();
  return [{ ...orderOf(ticket, items, data), ...(clientId && { clientId }) }];
}

/** Some events come as an envelope that holds the real type and data. */
function unwrap({ type, data }: Pick<SseEvent, "type" | "data">) {
  const isEnvelope = isRecord(data) && typeof data.type === "string" && "data" in data;
  return isEnvelope
    ? { type: readText(data.type).toLowerCase(), data: readRecord(data.data) }
    : { type: type.toLowerCase(), data: readRecord(data) };
}

function orderOf(ticket: string, items: DisplayLine[], data: JsonRecord = {}): DisplayEvent {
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
