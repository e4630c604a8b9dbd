import { isOfBranch } from "../../base/db/branchRows";
import { getDb, initDb, query } from "../../base/db/database";
import { readText, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { DAY_MS, isToday, localMidnight } from "../../base/time/days";
import { instantOf } from "../../base/time/zone";
import type { ShownOrder } from "../displays/customerView";
import type { QueueLists } from "../displays/queueLists";
import { unitPrice } from "../sales/cartLine";
import { readSoldLines } from "../sales/storedOrder";
import { readTicketStatus, shownNo } from "./ticket";

/** The queue as the device's own data have it, for as long as the backend says nothing. */

/** Nobody waits for longer, even if no kitchen has said that it has served them. */
const WAITING_MS = 3_600_000;
/** How long a number stands among those that can be fetched. */
const PICKUP_MS = 600_000;

type Row = Record<string, string | number | null>;

type Sale = {
  salesNum: string;
  /** As displays know it. */
  ticket: string;
  branchId: string;
  terminalId: string;
  clientId: string;
  total: number;
  due: number;
  isPaid: boolean;
  soldAt: number;
  /** When its guest could fetch it; null while they wait. */
  readyAt: number | null;
};

/** When somebody at this device has called a number, which no table says. */
const calledAt = new Map<string, number>();

export function noteCall(ticket: string): void {
  calledAt.set(ticket, Date.now());
}

type StoredQueue = QueueLists & {
  /** The newest unpaid order. */
  running: ShownOrder | null;
  /** The device has sold something today, and so knows who waits. */
  hasSales: boolean;
};

/**
 * Those of one terminal, or without its code of the whole branch: who has waited longest, and who was
 * called last, stands first. Rejects when the database can't tell.
 */
export async function loadStoredQueue(
  branchId: string,
  most: number,
  terminalCode = "",
): Promise<StoredQueue> {
  const sales = (await loadTodaysSales())
    .filter((sale) => isOfBranch(sale, branchId))
    .filter((sale) => terminalCode === "" || sale.terminalId === terminalCode);
  const ready = sales
    .filter(({ readyAt }) => readyAt !== null && readyAt > Date.now() - PICKUP_MS)
    .sort((a, b) => (b.readyAt ?? 0) - (a.readyAt ?? 0));
  // A table may have ordered more than once.
  const ticketsOf = (some: readonly Sale[]) =>
    [...new Set(some.map(({ ticket }) => ticket))].slice(0, most);
  const unpaid = sales.findLast(({ isPaid }) => !isPaid);
  return {
    preparing: ticketsOf(sales.filter(isWaiting)),
    ready: ticketsOf(ready),
    running: unpaid ? await readOrder(unpaid) : null,
    hasSales: sales.length > 0,
  };
}

export async function countPreparing(branchId: string): Promise<number> {
  const sales = await loadTodaysSales();
  return sales.filter((sale) => sale.branchId === branchId && isWaiting(sale)).length;
}

const isWaiting = ({ readyAt, soldAt }: Sale) =>
  readyAt === null && soldAt > Date.now() - WAITING_MS;

/** The oldest first, without those that were voided. */
async function loadTodaysSales(): Promise<Sale[]> {
  await initDb();
  const rows = await query<Row>(
    `SELECT sale.salesNum, tableNo, queueNumber, sale.status, sale.client_id, branchId, terminalId,
       grandTotal, paidAmount, salesDate, ticket.status AS ticketStatus, ticket.updatedAt AS ticketTime
     FROM tr_saleshead AS sale
     LEFT JOIN tr_kitchenticket AS ticket ON ticket.id =
       (SELECT id FROM tr_kitchenticket WHERE salesNum = sale.salesNum ORDER BY createdAt DESC LIMIT 1)
     WHERE salesDate >= ? AND COALESCE(sale.status, '') <> 'void'
     ORDER BY sale.createdAt, sale.rowid`,
    // Pulled sales may have times of another form, which only look earlier as texts.
    [new Date(localMidnight().getTime() - DAY_MS).toISOString()],
  );
  return rows
    .filter(({ salesDate, ticketStatus }) => {
      return isToday(readText(salesDate)) && ticketStatus !== "Batal";
    })
    .map((row) => {
      const isPaid = row.status === "paid";
      const ticket = ticketOf(row);
      const soldAt = timeOf(row.salesDate);
      return {
        salesNum: readText(row.salesNum),
        ticket,
        branchId: readText(row.branchId),
        terminalId: readText(row.terminalId),
        clientId: readText(row.client_id),
        total: readWhole(row.grandTotal),
        due: Math.max(0, readWhole(row.grandTotal) - readWhole(row.paidAmount)),
        isPaid,
        soldAt,
        readyAt: readyTimeOf(row, ticket, soldAt),
      };
    })
    .sort((a, b) => a.soldAt - b.soldAt);
}

function readyTimeOf(row: Row, ticket: string, soldAt: number): number | null {
  const called = calledAt.get(ticket) ?? 0;
  // At a table, it may have been an earlier guest.
  if (called >= soldAt) return called;
  const { status, ticketStatus, ticketTime } = row;
  const isServed = ticketStatus ? readTicketStatus(ticketStatus) === "Selesai" : status === "paid";
  return isServed ? timeOf(ticketTime) || soldAt : null;
}

/** 0 for what is no time. */
function timeOf(stamp: unknown): number {
  return instantOf(readText(stamp)) || 0;
}

/** Where guests see the same either way, the sales number: calls and streams name it. */
function ticketOf(row: Row): string {
  const salesNum = readText(row.salesNum);
  const label = readText(row.queueNumber) || readText(row.tableNo) || salesNum;
  return label === shownNo({ no: salesNum }) ? salesNum : label;
}

async function readOrder({ salesNum, ticket, clientId, total, due }: Sale): Promise<ShownOrder> {
  const lines = (await readSoldLines(salesNum, getDb())).map(({ line }) => ({
    name: line.name || "-",
    qty: line.qty,
    price: roundHalfUp(unitPrice(line)),
  }));
  return { ticket, clientId, lines, total, due, isPaid: false };
}
