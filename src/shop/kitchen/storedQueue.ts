/**
 * Reads from the device's own data what the queue board and the customer display show. They use it
 * while the backend's event stream isn't connected.
 */

import { isOfBranch } from "../../base/db/branchRows";
import { getDb, initDb, query } from "../../base/db/database";
import { readText } from "../../base/reading";
import { isToday, localMidnight } from "../../base/time/days";
import { parseStoredTime } from "../../base/time/zone";
import type { ShownOrder } from "../displays/customerView";
import type { QueueLists } from "../displays/queueLists";
import { readSaleForDisplay } from "../sales/saleForDisplay";
import { shownNo } from "./ticket";

/** Guests aren't listed as waiting for longer than this, even if the kitchen hasn't served them. */
export const MAX_WAITING_MS = 3_600_000;
/** How long a number is listed as ready. */
const MAX_READY_MS = 600_000;

type Row = Record<string, string | number | null>;

type Sale = {
  salesNum: string;
  /** The number that displays show for the sale. */
  ticket: string;
  terminalId: string;
  isPaid: boolean;
  soldAt: number;
  /** When the order was ready for its guest; null while the guest waits. */
  readyAt: number | null;
};

/**
 * When each number was last called, on this device or on another one. This isn't stored in the
 * database.
 */
const calledAt = new Map<string, number>();

export function recordCalledNumber(ticket: string): void {
  calledAt.set(ticket, Date.now());
}

/**
 * Loads the numbers of the queue board. `preparing`: the guest who has waited longest is first.
 * `ready`: the number that became ready last is first. `most`: the greatest length of each list.
 * `since`: only orders that were sold or became ready after this time are listed. Rejects if the
 * database fails.
 */
export async function loadStoredQueue(
  branchId: string,
  most: number,
  since = 0,
): Promise<QueueLists> {
  const sales = await loadTodaysSales(branchId);
  const readySince = Math.max(since, Date.now() - MAX_READY_MS);
  const ready = sales
    .filter(({ readyAt }) => readyAt !== null && readyAt > readySince)
    .sort((a, b) => (b.readyAt ?? 0) - (a.readyAt ?? 0));
  const waitingSince = Math.max(since, Date.now() - MAX_WAITING_MS);
  const preparing = sales.filter(
    ({ readyAt, soldAt }) => readyAt === null && soldAt > waitingSince,
  );
  // A table may have several orders, but each list has it only once.
  const ticketsOf = (listedSales: readonly Sale[]) =>
    [...new Set(listedSales.map(({ ticket }) => ticket))].slice(0, most);
  return { preparing: ticketsOf(preparing), ready: ticketsOf(ready) };
}

/**
 * Loads today's newest sale that isn't fully paid yet; null if there is none. `terminalCode`: the
 * terminal that sold it; empty for the whole branch. Saved bills aren't sales, so they are left
 * out. Rejects if the database fails.
 */
export async function loadNewestOpenSale(
  branchId: string,
  terminalCode = "",
): Promise<ShownOrder | null> {
  const unpaid = (await loadTodaysSales(branchId))
    .filter(({ terminalId }) => terminalCode === "" || terminalId === terminalCode)
    .findLast(({ isPaid }) => !isPaid);
  const sale = unpaid && (await readSaleForDisplay(unpaid.salesNum, getDb()));
  if (!sale) return null;
  const { clientId, lines, total, discount, due = total } = sale;
  return { ticket: unpaid.ticket, clientId, lines, total, discount, due, isPaid: false };
}

/**
 * Loads today's sales of the branch, oldest first. Leaves out void sales, and those whose kitchen
 * tickets are all void.
 */
async function loadTodaysSales(ownBranchId: string): Promise<Sale[]> {
  await initDb();
  // A sale can have several kitchen tickets. It is ready when none of them is left to cook.
  // The plus sign before `sale.rowid` makes SQLite find the sales by their date. Without it, SQLite
  // reads all stored sales, because they are sorted by `rowid` already.
  const rows = await query<Row>(
    `SELECT sale.salesNum, tableNo, queueNumber, sale.status, branchId, terminalId, salesDate,
       COUNT(ticket.id) AS tickets, SUM(ticket.status = 'Batal') AS voided,
       SUM(ticket.status = 'Selesai') AS served,
       MAX(CASE ticket.status WHEN 'Selesai' THEN ticket.updatedAt END) AS servedAt
     FROM tr_saleshead AS sale LEFT JOIN tr_kitchenticket AS ticket ON ticket.salesNum = sale.salesNum
     WHERE salesDate >= ? AND COALESCE(sale.status, '') <> 'void'
     GROUP BY +sale.rowid ORDER BY sale.createdAt, sale.rowid`,
    // Also reads yesterday's sales. The times of pulled sales are stored in another format, which
    // can sort as earlier. `isToday` decides below.
    [localMidnight(-1).toISOString()],
  );
  return rows
    .filter((row) => isOfBranch(row, ownBranchId))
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
  // An earlier call was for the former guests of the table.
  if (called >= soldAt) return called;
  const { status, tickets, voided, served, servedAt } = row;
  const isServed =
    tickets === 0 ? status === "paid" : Number(served) + Number(voided) === Number(tickets);
  return isServed ? timeOf(servedAt) || soldAt : null;
}

/** A stored time in milliseconds since 1970; 0 if the text isn't a time. */
function timeOf(stamp: unknown): number {
  return parseStoredTime(readText(stamp)) || 0;
}

/**
 * The number that displays show: the queue number, else the table, else the sales number. If that
 * is just the short form of the sales number, such as "0012", returns the whole sales number,
 * because calls and live messages contain it.
 */
function ticketOf(row: Row): string {
  const salesNum = readText(row.salesNum);
  const label = readText(row.queueNumber) || readText(row.tableNo) || salesNum;
  return label === shownNo({ no: salesNum }) ? salesNum : label;
}
