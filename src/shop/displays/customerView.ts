import type { WsMessage } from "../../backend/realtime/messages";
import {
  firstNonNull,
  readList,
  readOptionalNumber,
  readRecord,
  readText,
  readWhole,
} from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { type DisplayEvent, type DisplayLine, NO_TICKET } from "./displayEvents";
import type { LocalSaleNotice } from "./localSales";
import {
  addPreparing,
  addReady,
  callTicket,
  DISPLAY_TICKETS,
  NO_QUEUE,
  type QueueLists,
} from "./queueLists";

/** What a customer display shows, and how it changes with what the display hears. */
export type CustomerView = { queue: QueueLists; order: ShownOrder };

export type ShownOrder = {
  /** The empty text while the order has no number. */
  ticket: string;
  clientId: string;
  lines: readonly DisplayLine[];
  /** As the till says it: fees and discounts stand in no line. */
  total: number;
  /** What it is less for; 0 where the till doesn't say so. */
  discount: number;
  /** What of it is to be paid now; once that is done, what the guest is thanked for. */
  due: number;
  isPaid: boolean;
};

export const EMPTY_VIEW: CustomerView = {
  queue: NO_QUEUE,
  order: { ticket: "", clientId: "", lines: [], total: 0, discount: 0, due: 0, isPaid: false },
};

const THANKS_MS = 20_000;
/** A till repeats what it shows. One that is silent may have taken the money meanwhile, or started anew. */
const ABANDONED_MS = 90_000;

/** What the total has beyond the lines: fees, or below zero discounts of which the till says nothing. */
export const chargesOf = ({ lines, total, discount }: ShownOrder) =>
  total + discount - sumOf(lines);

export function showEvent(view: CustomerView, event: DisplayEvent): CustomerView {
  const { queue } = view;
  if (event.type !== "order") {
    const move = event.type === "call" ? callTicket : addReady;
    return { ...view, queue: move(queue, event.ticket, DISPLAY_TICKETS) };
  }
  const { items, clientId, total, discount, due, status } = event;
  const ticket = event.ticket === NO_TICKET ? "" : event.ticket;
  if (ticket === "" && items.length === 0) {
    // A guest who has paid is thanked until the next order.
    return view.order.isPaid ? view : { queue, order: EMPTY_VIEW.order };
  }
  // Who is asked to pay may have been served long ago: of the kitchen, only a number by itself tells.
  const isQueued = ticket !== "" && items.length === 0;
  return {
    queue: isQueued ? addPreparing(queue, ticket, DISPLAY_TICKETS) : queue,
    order: showOrder(view.order, { ticket, items, clientId, total, discount, due, status }),
  };
}

/** How long the order stays when nothing more is heard of it; null when there is none. */
export function stayMs({ order }: CustomerView): number | null {
  if (order.isPaid) return THANKS_MS;
  return order.lines.length > 0 ? ABANDONED_MS : null;
}

/** Welcomes the next guest. */
export function clearOrder({ queue }: CustomerView): CustomerView {
  return { queue, order: EMPTY_VIEW.order };
}

/** A sale that was saved on this device. */
export function showSale(view: CustomerView, notice: LocalSaleNotice): CustomerView {
  const { salesNum, clientId, total, discount, items } = notice;
  const lines = items.map(({ name, qty, subtotal }) => ({
    name,
    qty,
    price: qty > 0 ? roundHalfUp(subtotal / qty) : 0,
  }));
  const news = { ticket: salesNum, clientId, items: lines, total, discount };
  return { ...view, order: showOrder(view.order, news) };
}

/** What every device hears, for as long as the display's own stream is silent. */
export function showMessage(view: CustomerView, { type, payload }: WsMessage): CustomerView {
  if (!/display|order|call|ready/i.test(type)) return view;
  const data = readRecord(payload);
  const ticket = readText(firstNonNull(data, "ticket", "code", "no")).trim();
  const isDone = /ready|call|done|selesai|paid/i.test(type) || /ready/i.test(readText(data.status));
  const move = isDone ? callTicket : addPreparing;
  const items = readList(data.items)
    .map(readRecord)
    .map(({ name, menuName, qty, price, unitPrice }) => ({
      name: readText(name ?? menuName).trim() || "-",
      qty: Math.max(1, readWhole(qty)),
      price: readWhole(price ?? unitPrice),
    }));
  const total = readOptionalNumber(data.total) ?? undefined;
  const news = { ticket, items, total, status: readText(data.status) };
  return {
    queue: ticket ? move(view.queue, ticket, DISPLAY_TICKETS) : view.queue,
    order: items.length > 0 ? showOrder(view.order, news) : view.order,
  };
}

type NewsOfOrder = {
  ticket: string;
  items: readonly DisplayLine[];
  clientId?: string;
  total?: number;
  discount?: number;
  due?: number;
  status?: string;
};

/** An order with lines takes the place of the one before, with all that it has and lacks. */
function showOrder(order: ShownOrder, news: NewsOfOrder): ShownOrder {
  const { ticket, items, clientId = "", status } = news;
  const { total = sumOf(items), discount = 0 } = news;
  const isSame = ticket !== "" && ticket === order.ticket;
  // A saved sale is announced several times, and not each time as paid. Only the next guest is asked for a part of it.
  const isRepeated = status !== "paid" && isSame && order.isPaid && news.due === undefined;
  const isPaid = status === "paid" || isRepeated;
  const due = news.due ?? (isRepeated && order.due !== order.total ? order.due : total);
  if (items.length > 0) {
    return { ticket, clientId, lines: items, total, discount, due, isPaid };
  }
  if (clientId) return { ...order, ticket, clientId, isPaid };
  return isSame ? { ...order, isPaid } : order;
}

function sumOf(lines: readonly DisplayLine[]): number {
  return lines.reduce((sum, { qty, price }) => sum + qty * price, 0);
}
