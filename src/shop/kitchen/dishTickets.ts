/**
 * Assigns dishes to kitchen tickets. A sale has one ticket for its dishes. A dish that is added to
 * the sale later joins a ticket with the dish's own status, or gets a new one. The line of such a
 * dish has the ticket's id (`ticketId`).
 */

import type { Statements } from "../../base/db/database";
import { readText } from "../../base/reading";
import { newRowId } from "../sales/ids";
import { readTicketStatus, type TicketStatus } from "./ticket";

/**
 * The status of a dish in the kitchen. `askedAt`: when the kitchen got the dish; empty if the dish
 * has no ticket.
 */
export type DishProgress = { status: TicketStatus; askedAt: string };

const ADDED_TICKET_PREFIX = "kt-moved-";

/**
 * Whether this is an additional ticket of a sale, for dishes that were added later or moved. Such a
 * ticket only has the dishes whose `ticketId` is the ticket's own id.
 */
export const isForAddedDishes = (ticketId: string) => ticketId.startsWith(ADDED_TICKET_PREFIX);

/** SQL for the id of a line's ticket. The line's row must be named `line`. */
const TICKET_OF_LINE = `COALESCE(line.ticketId, (SELECT id FROM tr_kitchenticket AS own
  WHERE own.salesNum = line.salesNum AND own.id NOT LIKE '${ADDED_TICKET_PREFIX}%' ORDER BY rowid LIMIT 1), '')`;

/**
 * SQL for the status of a whole sale in the kitchen: that of the dish which is furthest behind.
 * NULL if the sale has no ticket, or only void ones. The sale's row must be named `sale`. MIN works
 * because the words for new, cooking and served are in alphabetical order.
 */
export const SALE_PROGRESS = `(SELECT MIN(status) FROM tr_kitchenticket
  WHERE salesNum = sale.salesNum AND status <> 'Batal')`;

/**
 * The ticket status for those order statuses of the backend that show the kitchen's progress. It is
 * used if the kitchen works with another device: this device's own tickets then stay new, and it
 * only gets the order's status.
 */
const TICKET_STATUS_OF_ORDER: Readonly<Record<string, TicketStatus>> = {
  IN_PROGRESS: "Diproses",
  READY: "Selesai",
};

/** Returns the status of each dish of a sale, by the id of its line. */
export async function loadDishProgress(
  salesNum: string,
  tx: Statements,
): Promise<ReadonlyMap<string, DishProgress>> {
  const lines = await tx.query<
    Record<"id" | "ticketId" | "status" | "createdAt" | "heard", string>
  >(
    `SELECT line.id, line.ticketId, ticket.status, ticket.createdAt, sale.status AS heard
     FROM tr_salesmenu AS line
     LEFT JOIN tr_saleshead AS sale ON sale.salesNum = line.salesNum
     LEFT JOIN tr_kitchenticket AS ticket ON ticket.id = ${TICKET_OF_LINE}
     WHERE line.salesNum = ?`,
    [salesNum],
  );
  return new Map(
    lines.map(({ id, ticketId, status, createdAt, heard }) => {
      const ticketStatus = readTicketStatus(status);
      const dishStatus =
        (!ticketId && ticketStatus === "Baru" && TICKET_STATUS_OF_ORDER[readText(heard)]) ||
        ticketStatus;
      return [id, { status: dishStatus, askedAt: readText(createdAt) }];
    }),
  );
}

type Sale = { salesNum: string; clientId: string; at: string };

/** A dish that is added to a sale. Without `progress`, the kitchen hasn't begun it. */
type AddedDish = { lineId: string; progress?: DishProgress | undefined };

/**
 * Puts each dish on a ticket of the sale that has the dish's status. Creates that ticket if there
 * is none.
 */
export async function putOnTickets(
  dishes: readonly AddedDish[],
  sale: Sale,
  tx: Statements,
): Promise<void> {
  for (const { lineId, progress } of dishes) {
    const ticketId =
      (await findTicket(sale.salesNum, progress?.status ?? "Baru", tx)) ??
      (await createTicket(`${ADDED_TICKET_PREFIX}${newRowId()}`, progress, sale, tx));
    await tx.run("UPDATE tr_salesmenu SET ticketId = ? WHERE id = ?", [ticketId, lineId]);
  }
}

/**
 * Creates the tickets of a new sale that is made from dishes of another sale. The sale's first
 * ticket gets the status of the first dish.
 */
export async function createTicketsForMovedDishes(
  dishes: readonly AddedDish[],
  sale: Sale,
  tx: Statements,
): Promise<void> {
  await createTicket(`kt-${sale.salesNum}`, dishes[0]?.progress, sale, tx);
  await putOnTickets(dishes, sale, tx);
}

/**
 * Finds a ticket of the sale with this status. Tickets whose dishes come from the backend are left
 * out, because none can be added to them here.
 */
async function findTicket(salesNum: string, status: TicketStatus, tx: Statements) {
  const ticket = await tx.queryFirst<{ id: string }>(
    `SELECT id FROM tr_kitchenticket
     WHERE salesNum = ? AND status = ? AND json_extract(COALESCE(pushed, '{}'), '$.items') IS NULL
     ORDER BY rowid LIMIT 1`,
    [salesNum, status],
  );
  return ticket?.id;
}

/** Creates a ticket. It isn't queued for the backend, which gets the dishes with their sale. */
async function createTicket(
  id: string,
  { status, askedAt }: Partial<DishProgress> = {},
  { salesNum, clientId, at }: Sale,
  tx: Statements,
): Promise<string> {
  await tx.run(
    `INSERT INTO tr_kitchenticket
       (id, ticketNo, salesNum, client_id, status, createdAt, updatedAt, syncDate)
     VALUES (?1, ?2, ?2, ?3, ?4, ?5, ?6, ?6) ON CONFLICT(id) DO NOTHING`,
    [id, salesNum, clientId, status ?? "Baru", askedAt || at, at],
  );
  return id;
}

/**
 * Makes those tickets of a sale void that have no dish left. Tickets whose dishes come from the
 * backend aren't changed. Call it when dishes were moved or voided.
 */
export async function voidEmptyTickets(
  salesNum: string,
  at: string,
  tx: Statements,
): Promise<void> {
  await tx.run(
    `UPDATE tr_kitchenticket SET status = 'Batal', updatedAt = ?1
     WHERE salesNum = ?2 AND status <> 'Batal'
       AND json_extract(COALESCE(pushed, '{}'), '$.items') IS NULL
       AND id NOT IN (SELECT ${TICKET_OF_LINE} FROM tr_salesmenu AS line
         WHERE line.salesNum = ?2 AND line.qty > 0)`,
    [at, salesNum],
  );
}

/**
 * Makes the additional tickets of a sale void. Call it when the backend has made the sale's ticket
 * void: the backend doesn't have the others.
 */
export async function voidAddedTickets(
  salesNum: string,
  at: string,
  tx: Statements,
): Promise<void> {
  await tx.run(
    `UPDATE tr_kitchenticket SET status = 'Batal', updatedAt = ?
     WHERE salesNum = ? AND id LIKE '${ADDED_TICKET_PREFIX}%'`,
    [at, salesNum],
  );
}
