import { createListeners, type Unsubscribe } from "../src/base/listeners";
import type { JsonRecord } from "../src/base/reading";
import { dbNowInTz, fmtTimeInTz } from "../src/base/time/format";
import { queueNoOf } from "../src/shop/sales/ids";
import type { Merchant } from "./merchant";
import { hasOwnTicket, moveDishesToNewTickets } from "./movedDishes";
import { type DemoOrder, type DemoOrderItem, kitchenStatusOf, reportedChangesOf } from "./orders";
import { unvoidedDishesOf } from "./refunds";

/** The kitchen ticket of an order, as kitchen devices get it. */
export type DemoTicket = {
  ticketId: string;
  branchId: string;
  orderId: number;
  /** The number that the till gave the sale. An online order has none. */
  salesNum?: string;
  ticketNo: string;
  table?: string;
  mode?: string;
  /** When the order was placed: hour and minute in the branch's time zone. */
  time: string;
  status: "Baru" | "Diproses" | "Selesai" | "Batal";
  items: { name: string; qty: number; note?: string }[];
};

/** The numbers on the queue board: orders in preparation, and orders that guests can pick up. */
export type QueueBoard = { preparing: string[]; ready: string[] };

/** Makes kitchen tickets and the queue board from the merchant's orders. */
export type DemoKitchen = {
  /** Sends the devices each ticket that is new or has changed since the last call. */
  tellNews(): void;
  /**
   * Returns the tickets of the last 12 hours, served ones included. For a device that connects,
   * because it may have missed some.
   */
  recentTickets(): DemoTicket[];
  readBoard(branchId: string): QueueBoard;
  /**
   * Shows an order as ready for pickup on the queue board. The order's own status doesn't change.
   * `number`: its order number or its short queue number.
   */
  call(branchId: string, number: string): void;
  onBoardNews(listener: () => void): Unsubscribe;
};

type TrackedTicket = { ticket: DemoTicket; text: string; readyAt: number };

const HOUR_MS = 3_600_000;
const PICKUP_MS = 600_000;
const ENDED_STATUSES = ["SHIPPED", "COMPLETED", "CANCELLED"];

export function createKitchen(merchant: Merchant): DemoKitchen {
  const trackedTickets = new Map<DemoOrder, TrackedTicket>();
  const boardListeners = createListeners();

  /**
   * Returns the tickets that are new or have changed since the last call. It compares them, because
   * tests and routes change orders without reporting it.
   */
  function findChangedTickets(): DemoTicket[] {
    for (const order of merchant.orders) {
      // Nobody prepares the rest of a cancelled order. So unless its ticket was ready already,
      // dishes that were moved from it go to the tickets of their new orders.
      if (isCancelledOrVoid(order, merchant) && !trackedTickets.get(order)?.readyAt)
        moveDishesToNewTickets(order);
    }
    return merchant.orders.flatMap((order) => {
      const tracked = trackedTickets.get(order);
      // An order gets no ticket if it ended before the kitchen could get one, or if all its dishes
      // are on other orders' tickets.
      if (!tracked && (ENDED_STATUSES.includes(kitchenStatusOf(order)) || !hasOwnTicket(order)))
        return [];
      const ticket = buildTicket(order, merchant, tracked?.ticket);
      const text = JSON.stringify(ticket);
      if (!ticket || text === tracked?.text) return [];
      const isReady = ticket.status === "Selesai" && tracked?.ticket.status !== "Selesai";
      trackedTickets.set(order, {
        ticket,
        text,
        readyAt: isReady ? Date.now() : (tracked?.readyAt ?? 0),
      });
      return [ticket];
    });
  }

  /**
   * Returns the branch's orders of today that have a kitchen ticket and are neither cancelled nor
   * handed to their guests. Oldest first.
   */
  function findUnservedOrders(branchId: string): [DemoOrder, TrackedTicket][] {
    const dayOf = (time: Date) => dbNowInTz(time, timezoneOf(branchId, merchant)).slice(0, 10);
    const today = dayOf(new Date());
    return [...trackedTickets]
      .filter(
        ([order]) =>
          order.branchId === branchId && !ENDED_STATUSES.includes(kitchenStatusOf(order)),
      )
      .filter(([, { ticket }]) => ticket.status !== "Batal")
      .filter(([{ createdAt }]) => dayOf(new Date(createdAt)) === today)
      .sort(([a], [b]) => a.createdAt.localeCompare(b.createdAt));
  }

  // Makes the tickets of the orders that exist at the start. Devices get them when they connect.
  findChangedTickets();

  return {
    tellNews() {
      const changedTickets = findChangedTickets();
      for (const payload of changedTickets)
        merchant.events.publish({ type: "KITCHEN_TICKET", payload });
      if (changedTickets.length > 0) boardListeners.notify();
    },
    recentTickets() {
      const since = new Date(Date.now() - 12 * HOUR_MS).toISOString();
      return [...trackedTickets]
        .filter(([{ createdAt }]) => createdAt > since)
        .map(([, { ticket }]) => ticket);
    },
    readBoard(branchId) {
      const waiting = findUnservedOrders(branchId);
      const numbersOf = (orders: typeof waiting) => orders.map(([{ orderNumber }]) => orderNumber);
      return {
        preparing: numbersOf(waiting.filter(([, { readyAt }]) => readyAt === 0)),
        ready: numbersOf(
          waiting
            .filter(([, { readyAt }]) => readyAt > Date.now() - PICKUP_MS)
            .sort(([, a], [, b]) => b.readyAt - a.readyAt),
        ),
      };
    },
    call(branchId, number) {
      const called = findUnservedOrders(branchId).find(([{ orderNumber }]) =>
        [orderNumber, queueNoOf(orderNumber)].includes(number),
      );
      if (!called) return;
      called[1].readyAt = Date.now();
      boardListeners.notify();
    },
    onBoardNews: boardListeners.subscribe,
  };
}

const timezoneOf = (branchId: string, { branches }: Merchant) =>
  branches.find(({ id }) => id === branchId)?.timezone;

/**
 * Builds an order's ticket. `before`: the order's previous ticket. If the order is cancelled or all
 * its dishes are void, the new ticket still shows the dishes, as they were on the previous one.
 * Returns undefined for an online order that no till has accepted yet.
 */
function buildTicket(
  order: DemoOrder,
  merchant: Merchant,
  before?: DemoTicket,
): DemoTicket | undefined {
  const { id, branchId, source, orderNumber, tableNumber, orderType, createdAt } = order;
  if (source === "ONLINE" && order.status === "PENDING") return undefined;
  const left = dishesOnTicket(order, merchant);
  const isVoid = left.length === 0;
  return {
    ticketId: `T${id}`,
    branchId,
    orderId: id,
    ...(source === "POS" && { salesNum: orderNumber }),
    ticketNo: orderNumber,
    ...(tableNumber && { table: tableNumber }),
    ...(orderType && { mode: orderType }),
    time: fmtTimeInTz(new Date(createdAt), timezoneOf(branchId, merchant)),
    status: isVoid ? "Batal" : ticketStatusOf(order),
    items: isVoid ? (before?.items ?? order.items.map(toTicketItem)) : left,
  };
}

const toTicketItem = ({ name, quantity, notes }: DemoOrderItem) => ({
  name,
  qty: quantity,
  ...(notes && { note: notes }),
});

/**
 * The dishes on an order's ticket, without voided ones. Dishes that guests have moved to another
 * order may still be on the ticket of their first order.
 */
function dishesOnTicket(order: DemoOrder, merchant: Merchant): DemoTicket["items"] {
  return [order, ...order.movedTo].flatMap((holder) => {
    if (isCancelledOrVoid(holder, merchant)) return [];
    const dishes = unvoidedDishesOf(holder, merchant);
    const own = dishes.filter(({ cookedFor = holder.id }) => cookedFor === order.id);
    const to = holder === order ? "" : `-> ${holder.tableNumber}`;
    return own.map(({ notes, ...dish }) =>
      toTicketItem({ ...dish, notes: [to, notes].filter(Boolean).join("; ") }),
    );
  });
}

function isCancelledOrVoid(order: DemoOrder, merchant: Merchant): boolean {
  const isVoid = ({ action, voidLines }: JsonRecord) => action === "void" && !voidLines;
  return ticketStatusOf(order) === "Batal" || reportedChangesOf(order, merchant).some(isVoid);
}

function ticketStatusOf(order: DemoOrder): DemoTicket["status"] {
  const { source, paymentStatus } = order;
  const status = kitchenStatusOf(order);
  if (status === "CANCELLED" || ["VOIDED", "REFUNDED"].includes(paymentStatus)) return "Batal";
  // For an online order, ACCEPTED means accepted by a till. For a till's own order, it means
  // accepted by the cook.
  if (status === "PENDING" || (status === "ACCEPTED" && source === "ONLINE")) return "Baru";
  return ["ACCEPTED", "IN_PROGRESS"].includes(status) ? "Diproses" : "Selesai";
}
