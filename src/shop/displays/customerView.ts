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
  MAX_DISPLAY_TICKETS,
  NO_QUEUE,
  type QueueLists,
} from "./queueLists";

/** What a customer display shows. Each event turns it into a new view. */
export type CustomerView = { queue: QueueLists; order: ShownOrder };

export type ShownOrder = {
  /** The order's number; empty while it has none. */
  ticket: string;
  clientId: string;
  lines: readonly DisplayLine[];
  /**
   * The total that the till has sent, else the sum of the lines. The till's total includes charges
   * and discounts, which aren't listed as lines.
   */
  total: number;
  /** The amount of all discounts; 0 if the till hasn't sent it. */
  discount: number;
  /** The amount to pay now. After a payment, the amount that was paid. */
  due: number;
  isPaid: boolean;
};

export const EMPTY_VIEW: CustomerView = {
  queue: NO_QUEUE,
  order: { ticket: "", clientId: "", lines: [], total: 0, discount: 0, due: 0, isPaid: false },
};

const THANKS_MS = 20_000;
/**
 * How long an unpaid order is shown after its last event. The till sends its open order again every
 * 30 seconds. If nothing arrives, the order may have been paid, or the till was restarted.
 */
const ABANDONED_MS = 90_000;

/**
 * The charges, such as tax and service, which aren't listed as lines. If the till hasn't sent its
 * discounts separately, they are already subtracted here, and the result can be negative.
 */
export const shownChargesOf = ({ lines, total, discount }: ShownOrder) =>
  total + discount - sumOf(lines);

/** Returns the view after an event from a till or from the backend. */
export function showEvent(view: CustomerView, event: DisplayEvent): CustomerView {
  const { queue } = view;
  if (event.type !== "order") {
    const updateQueue = event.type === "call" ? callTicket : addReady;
    return { ...view, queue: updateQueue(queue, event.ticket, MAX_DISPLAY_TICKETS) };
  }
  const { items, clientId, total, discount, due, status } = event;
  const ticket = event.ticket === NO_TICKET ? "" : event.ticket;
  if (ticket === "" && items.length === 0) {
    // After a payment, the display goes on thanking the guest.
    return view.order.isPaid ? view : { queue, order: EMPTY_VIEW.order };
  }
  // An order with lines isn't added to the queue: its guests may be paying long after they were
  // served. Only a number without lines is new in the kitchen.
  const isQueued = ticket !== "" && items.length === 0;
  return {
    queue: isQueued ? addPreparing(queue, ticket, MAX_DISPLAY_TICKETS) : queue,
    order: showOrder(view.order, { ticket, items, clientId, total, discount, due, status }),
  };
}

/** How long the order is shown if no event follows; null if no order is shown. */
export function timeUntilCleared({ order }: CustomerView): number | null {
  if (order.isPaid) return THANKS_MS;
  return order.lines.length > 0 ? ABANDONED_MS : null;
}

/** Removes the order, so that the display welcomes the next guest. */
export function clearOrder({ queue }: CustomerView): CustomerView {
  return { queue, order: EMPTY_VIEW.order };
}

/** Returns the view after a sale was saved on this device. */
export function showSale(view: CustomerView, notice: LocalSaleNotice): CustomerView {
  const { salesNum, clientId, total, discount, items } = notice;
  const lines = items.map(({ name, qty, subtotal }) => ({
    name,
    qty,
    price: qty > 0 ? roundHalfUp(subtotal / qty) : 0,
  }));
  const update = { ticket: salesNum, clientId, items: lines, total, discount };
  return { ...view, order: showOrder(view.order, update) };
}

/**
 * Returns the view after a message that the backend has sent to all devices. For a display whose
 * own event stream is offline.
 */
export function showBackendMessage(view: CustomerView, { type, payload }: WsMessage): CustomerView {
  if (!/display|order|call|ready/i.test(type)) return view;
  const data = readRecord(payload);
  const ticket = readText(firstNonNull(data, "ticket", "code", "no")).trim();
  const isDone = /ready|call|done|selesai|paid/i.test(type) || /ready/i.test(readText(data.status));
  const updateQueue = isDone ? callTicket : addPreparing;
  const items = readList(data.items)
    .map(readRecord)
    .map(({ name, menuName, qty, price, unitPrice }) => ({
      name: readText(name ?? menuName).trim() || "-",
      qty: Math.max(1, readWhole(qty)),
      price: readWhole(price ?? unitPrice),
    }));
  const total = readOptionalNumber(data.total) ?? undefined;
  const update = { ticket, items, total, status: readText(data.status) };
  return {
    queue: ticket ? updateQueue(view.queue, ticket, MAX_DISPLAY_TICKETS) : view.queue,
    order: items.length > 0 ? showOrder(view.order, update) : view.order,
  };
}

type OrderUpdate = {
  ticket: string;
  items: readonly DisplayLine[];
  clientId?: string;
  total?: number;
  discount?: number;
  due?: number;
  status?: string;
};

/**
 * Returns the order to show after an update. Lines in the update replace the shown ones; an update
 * without lines keeps them.
 */
function showOrder(order: ShownOrder, update: OrderUpdate): ShownOrder {
  const { ticket, items, clientId = "", status } = update;
  const { total = sumOf(items), discount = 0 } = update;
  const isSame = ticket !== "" && ticket === order.ticket;
  // A saved sale is sent several times, and not always as paid. So the order stays paid, unless the
  // update has an amount due: then the next guest pays a share.
  const isRepeated = status !== "paid" && isSame && order.isPaid && update.due === undefined;
  const isPaid = status === "paid" || isRepeated;
  const due = update.due ?? (isRepeated && order.due !== order.total ? order.due : total);
  if (items.length > 0) {
    return { ticket, clientId, lines: items, total, discount, due, isPaid };
  }
  if (clientId) return { ...order, ticket, clientId, isPaid };
  return isSame ? { ...order, isPaid } : order;
}

function sumOf(lines: readonly DisplayLine[]): number {
  return lines.reduce((sum, { qty, price }) => sum + qty * price, 0);
}
