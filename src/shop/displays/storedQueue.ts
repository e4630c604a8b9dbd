import { getDb, initDb, query } from "../../base/db/database";
import { readText, readWhole } from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";
import { DAY_MS, isToday, localMidnight } from "../../base/time/days";
import { readTicketStatus, shownNo } from "../kitchen/ticket";
import { unitPrice } from "../sales/cartLine";
import { readSoldLines } from "../sales/storedOrder";
import type { ShownOrder } from "./customerView";
import type { QueueLists } from "./queueLists";

/** The queue as the device's own data have it, for as long as the backend says nothing. */

const NEWEST = 20;

type Sale = {
  salesNum: string;
  /** As displays know it. */
  ticket: string;
  branchId: string;
  terminalId: string;
  clientId: string;
  total: number;
  isPaid: boolean;
  isReady: boolean;
};

/** Those of one terminal, or without its code of the whole branch. Rejects when the database can't tell. */
export async function loadStoredQueue(
  branchId: string,
  most: number,
  terminalCode = "",
): Promise<QueueLists & { running: ShownOrder | null }> {
  const sales = (await loadTodaysSales())
    .filter((sale) => ["", branchId].includes(sale.branchId))
    .filter((sale) => terminalCode === "" || sale.terminalId === terminalCode)
    .slice(0, NEWEST);
  // A table may have ordered more than once.
  const ticketsOf = (isReady: boolean) => [
    ...new Set(sales.filter((sale) => sale.isReady === isReady).map(({ ticket }) => ticket)),
  ];
  const unpaid = sales.find(({ isPaid }) => !isPaid);
  return {
    preparing: ticketsOf(false).slice(0, most),
    ready: ticketsOf(true).slice(0, most),
    running: unpaid ? await readOrder(unpaid) : null,
  };
}

export async function countPreparing(branchId: string): Promise<number> {
  const sales = await loadTodaysSales();
  return sales.filter((sale) => sale.branchId === branchId && !sale.isReady).length;
}

/** The newest first, without those that were voided. */
async function loadTodaysSales(): Promise<Sale[]> {
  await initDb();
  const rows = await query<Record<string, string | number | null>>(
    `SELECT salesNum, tableNo, queueNumber, status, client_id, branchId, terminalId, grandTotal, salesDate,
       (SELECT status FROM tr_kitchenticket AS ticket WHERE ticket.salesNum = sale.salesNum
        ORDER BY createdAt DESC LIMIT 1) AS ticketStatus
     FROM tr_saleshead AS sale
     WHERE salesDate >= ? AND COALESCE(status, '') <> 'void'
     ORDER BY createdAt DESC, rowid DESC`,
    // Pulled sales may have times of another form, which only look earlier as texts.
    [new Date(localMidnight().getTime() - DAY_MS).toISOString()],
  );
  return rows
    .filter(({ salesDate, ticketStatus }) => {
      return isToday(readText(salesDate)) && ticketStatus !== "Batal";
    })
    .map((row) => {
      const isPaid = row.status === "paid";
      return {
        salesNum: readText(row.salesNum),
        ticket: ticketOf(row),
        branchId: readText(row.branchId),
        terminalId: readText(row.terminalId),
        clientId: readText(row.client_id),
        total: readWhole(row.grandTotal),
        isPaid,
        isReady: row.ticketStatus ? readTicketStatus(row.ticketStatus) === "Selesai" : isPaid,
      };
    });
}

/** Where guests see the same either way, the sales number: calls and streams name it. */
function ticketOf(row: Record<string, string | number | null>): string {
  const salesNum = readText(row.salesNum);
  const label = readText(row.queueNumber) || readText(row.tableNo) || salesNum;
  return label === shownNo({ no: salesNum }) ? salesNum : label;
}

async function readOrder({ salesNum, ticket, clientId, total }: Sale): Promise<ShownOrder> {
  const lines = (await readSoldLines(salesNum, getDb())).map(({ line }) => ({
    name: line.name || "-",
    qty: line.qty,
    price: roundHalfUp(unitPrice(line)),
  }));
  return { ticket, clientId, lines, total, isPaid: false };
}
