import { createListeners, type Unsubscribe } from "../src/base/listeners";
import type { JsonRecord } from "../src/base/reading";
import { dbNowInTz, fmtTimeInTz } from "../src/base/time/format";
import { queueNoOf } from "../src/shop/sales/ids";
import type { Merchant } from "./merchant";
import { giveBackDishes, hasOwnTicket } from "./movedDishes";
import { changesOf, type DemoOrder, type DemoOrderItem, stageOf } from "./orders";
import { dishesLeft } from "./refunds";

/** What kitchens are told of an order. */
export type KitchenTicket = {
  ticketId: string;
  branchId: string;
  orderId: number;
  /** The till's number; an online order has none. */
  salesNum?: string;
  ticketNo: string;
  table?: string;
  mode?: string;
  /** Hour and minute on the branch's clocks. */
  time: string;
  status: "Baru" | "Diproses" | "Selesai" | "Batal";
  items: { name: string; qty: number; note?: string }[];
};

/** The numbers of the orders that guests wait for, and of those that they can pick up. */
export type QueueBoard = { preparing: string[]; ready: string[] };

/** Follows the merchant's orders from the kitchen to the guest. */
export type DemoKitchen = {
  /** Tells the devices of each order that is new to the kitchen, or no longer what they were told. */
  tellNews(): void;
  /** For a device that may have missed something: the last 12 hours, also what was served meanwhile. */
  recentTickets(): KitchenTicket[];
  readBoard(branchId: string): QueueBoard;
  /** Somebody calls the guest with this number to the counter. */
  call(branchId: string, number: string): void;
  onBoardNews(listener: () => void): Unsubscribe;
};

type Followed = { ticket: KitchenTicket; text: string; readyAt: number };

const HOUR_MS = 3_600_000;
const PICKUP_MS = 600_000;
const ENDED = ["SHIPPED", "COMPLETED", "CANCELLED"];

export function createKitchen(merchant: Merchant): DemoKitchen {
  const followed = new Map<DemoOrder, Followed>();
  const boardNews = createListeners();

  /** What has changed since the last look: tests and routes alter orders as they like. */
  function findNews(): KitchenTicket[] {
    for (const order of merchant.orders) {
      // Without its order nobody goes on with a ticket.
      if (isTakenBack(order, merchant) && !followed.get(order)?.readyAt) giveBackDishes(order);
    }
    return merchant.orders.flatMap((order) => {
      const known = followed.get(order);
      // Nobody has cooked what had ended before the kitchen could hear of it, or is on another order's ticket.
      if (!known && (ENDED.includes(stageOf(order)) || !hasOwnTicket(order))) return [];
      const ticket = readTicket(order, merchant, known?.ticket);
      const text = JSON.stringify(ticket);
      if (!ticket || text === known?.text) return [];
      const isReady = ticket.status === "Selesai" && known?.ticket.status !== "Selesai";
      followed.set(order, { ticket, text, readyAt: isReady ? Date.now() : (known?.readyAt ?? 0) });
      return [ticket];
    });
  }

  /** The orders of today that are neither cancelled nor in their guests' hands, the oldest first. */
  function findWaiting(branchId: string): [DemoOrder, Followed][] {
    const dayOf = (time: Date) => dbNowInTz(time, timezoneOf(branchId, merchant)).slice(0, 10);
    const today = dayOf(new Date());
    return [...followed]
      .filter(([order]) => order.branchId === branchId && !ENDED.includes(stageOf(order)))
      .filter(([, { ticket }]) => ticket.status !== "Batal")
      .filter(([{ createdAt }]) => dayOf(new Date(createdAt)) === today)
      .sort(([a], [b]) => a.createdAt.localeCompare(b.createdAt));
  }

  // Devices are told of these when they connect.
  findNews();

  return {
    tellNews() {
      const news = findNews();
      for (const payload of news) merchant.events.publish({ type: "KITCHEN_TICKET", payload });
      if (news.length > 0) boardNews.notify();
    },
    recentTickets() {
      const since = new Date(Date.now() - 12 * HOUR_MS).toISOString();
      return [...followed]
        .filter(([{ createdAt }]) => createdAt > since)
        .map(([, { ticket }]) => ticket);
    },
    readBoard(branchId) {
      const waiting = findWaiting(branchId);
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
      const called = findWaiting(branchId).find(([{ orderNumber }]) =>
        [orderNumber, queueNoOf(orderNumber)].includes(number),
      );
      if (!called) return;
      called[1].readyAt = Date.now();
      boardNews.notify();
    },
    onBoardNews: boardNews.subscribe,
  };
}

const timezoneOf = (branchId: string, { branches }: Merchant) =>
  branches.find(({ id }) => id === branchId)?.timezone;

/** undefined for an online order that no till has accepted yet. */
function readTicket(
  order: DemoOrder,
  merchant: Merchant,
  before?: KitchenTicket,
): KitchenTicket | undefined {
  const { id, branchId, source, orderNumber, tableNumber, orderType, createdAt } = order;
  if (source === "ONLINE" && order.status === "PENDING") return undefined;
  const left = dishesOn(order, merchant);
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
    status: isVoid ? "Batal" : readStatus(order),
    items: isVoid ? (before?.items ?? order.items.map(readDish)) : left,
  };
}

const readDish = ({ name, quantity, notes }: DemoOrderItem) => ({
  name,
  qty: quantity,
  ...(notes && { note: notes }),
});

/** What there is to make for a ticket, wherever its guests have taken it. */
function dishesOn(order: DemoOrder, merchant: Merchant): KitchenTicket["items"] {
  return [order, ...order.movedTo].flatMap((holder) => {
    if (isTakenBack(holder, merchant)) return [];
    const dishes = dishesLeft(holder, merchant);
    const own = dishes.filter(({ cookedFor = holder.id }) => cookedFor === order.id);
    const to = holder === order ? "" : `-> ${holder.tableNumber}`;
    return own.map(({ notes, ...dish }) =>
      readDish({ ...dish, notes: [to, notes].filter(Boolean).join("; ") }),
    );
  });
}

function isTakenBack(order: DemoOrder, merchant: Merchant): boolean {
  const isVoid = ({ action, voidLines }: JsonRecord) => action === "void" && !voidLines;
  return readStatus(order) === "Batal" || changesOf(order, merchant).some(isVoid);
}

function readStatus(order: DemoOrder): KitchenTicket["status"] {
  const { source, paymentStatus } = order;
  const status = stageOf(order);
  if (status === "CANCELLED" || ["VOIDED", "REFUNDED"].includes(paymentStatus)) return "Batal";
  // A till accepts what guests order online; what it has sold is accepted by the cook.
  if (status === "PENDING" || (status === "ACCEPTED" && source === "ONLINE")) return "Baru";
  return ["ACCEPTED", "IN_PROGRESS"].includes(status) ? "Diproses" : "Selesai";
}
