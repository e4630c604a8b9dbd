/** The queue as the device's own data have it, for as long as the backend says nothing. */

import { isOfBranch } from "../../base/db/branchRows";
import { getDb, initDb, query } from "../../base/db/database";
import { readText } from "../../base/reading";
import { DAY_MS, isToday, localMidnight } from "../../base/time/days";
import { instantOf } from "../../base/time/zone";
import type { ShownOrder } from "../displays/customerView";
import type { QueueLists } from "../displays/queueLists";
import { readShownSale } from "../sales/shownSale";
import { shownNo } from "./ticket";

/** Nobody waits for longer, even if no kitchen has said that it has served them. */
export const WAITING_MS = 3_600_000;
/** How long a number stands among those that can be fetched. */
const PICKUP_MS = 600_000;

type Row = Record<string, string | number | null>;

type Sale = {
  salesNum: string;
  /** As displays know it. */
  ticket: string;
  terminalId: string;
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

/**
 * Who has waited longest, and who was called last, stands first. `since`: only what has happened after that
 * moment. Rejects when the database can't tell.
 */
export async function loadStoredQueue(
  branchId: string,
  most: number,
  since = 0,
): Promise<QueueLists> {
  const sales = await loadTodaysSales(branchId);
  const readySince = Math.max(since, Date.now() - PICKUP_MS);
  const ready = sales
    .filter(({ readyAt }) => readyAt !== null && readyAt > readySince)
    .sort((a, b) => (b.readyAt ?? 0) - (a.readyAt ?? 0));
  const waitingSince = Math.max(since, Date.now() - WAITING_MS);
  const preparing = sales.filter(
    ({ readyAt, soldAt }) => readyAt === null && soldAt > waitingSince,
  );
  // A table may have ordered more than once.
  const ticketsOf = (some: readonly Sale[]) =>
    [...new Set(some.map(({ ticket }) => ticket))].slice(0, most);
  return { preparing: ticketsOf(preparing), ready: ticketsOf(ready) };
}

/** The newest unpaid order of a terminal, or without its code of the whole branch. Rejects as the queue does. */
export async function loadRunningOrder(
  branchId: string,
  terminalCode = "",
): Promise<ShownOrder | null> {
  const unpaid = (await loadTodaysSales(branchId))
    .filter(({ terminalId }) => terminalCode === "" || terminalId === terminalCode)
    .findLast(({ isPaid }) => !isPaid);
  const sale = unpaid && (await readShownSale(unpaid.salesNum, getDb()));
  if (!sale) return null;
  const { clientId, lines, total, discount, due = total } = sale;
  return { ticket: unpaid.ticket, clientId, lines, total, discount, due, isPaid: false };
}

/** Those of the branch, the oldest first, without those that were voided. */
async function loadTodaysSales(here: string): Promise<Sale[]> {
  await initDb();
  // Dishes that have moved to a sale may have a ticket of their own: its guests wait for all of them.
  const rows = await query<Row>(
    `SELECT sale.salesNum, tableNo, queueNumber, sale.status, branchId, terminalId, salesDate,
       COUNT(ticket.id) AS tickets, SUM(ticket.status = 'Batal') AS voided,
       SUM(ticket.status = 'Selesai') AS served,
       MAX(CASE ticket.status WHEN 'Selesai' THEN ticket.updatedAt END) AS servedAt
     FROM tr_saleshead AS sale LEFT JOIN tr_kitchenticket AS ticket ON ticket.salesNum = sale.salesNum
     WHERE salesDate >= ? AND COALESCE(sale.status, '') <> 'void'
     GROUP BY sale.rowid ORDER BY sale.createdAt, sale.rowid`,
    // Pulled sales may have times of another form, which only look earlier as texts.
    [new Date(localMidnight().getTime() - DAY_MS).toISOString()],
  );
  return rows
    .filter((row) => isOfBranch(row, here))
    .filter(({ salesDate, tickets, voided }) => {
      return isToday(readText(salesDate)) && (tickets === 0 || voided !== tickets);
    })
    .map((row) => {
      const ticket = ticketOf(row);
      const soldAt = timeOf(row.salesDate);
      return {
        salesNum: readText(row.salesNum),
        ticket,
        terminalId: readText(row.terminalId),
        isPaid: row.status === "paid",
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
  const { status, tickets, voided, served, servedAt } = row;
  const isServed =
    tickets === 0 ? status === "paid" : Number(served) + Number(voided) === Number(tickets);
  return isServed ? timeOf(servedAt) || soldAt : null;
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
