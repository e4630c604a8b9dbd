/**
 * A sale has one ticket for its dishes. Those that come to it later, from another table or from the cashier, join
 * a ticket that is as far as they are, or get one of their own: then their lines name it.
 */

import type { Statements } from "../../base/db/database";
import { readText } from "../../base/reading";
import { newRowId } from "../sales/ids";
import { readTicketStatus, type TicketStatus } from "./ticket";

/** How far the kitchen is with a dish, and since when it has been asked for it. */
export type Progress = { status: TicketStatus; askedAt: string };

const JOINED = "kt-moved-";

/** Whether a ticket has only those dishes whose lines name it. */
export const isOfJoined = (ticketId: string) => ticketId.startsWith(JOINED);

/** The ticket of a line: in SQL, for the rows of `tr_salesmenu AS line`. */
const TICKET_OF_LINE = `COALESCE(line.ticketId, (SELECT id FROM tr_kitchenticket AS own
  WHERE own.salesNum = line.salesNum AND own.id NOT LIKE '${JOINED}%' ORDER BY rowid LIMIT 1), '')`;

/**
 * How far the kitchen is with the whole of a sale: as far as with its last dish. In SQL, for `tr_saleshead AS sale`; the
 * words for new, cooking and served stand in this order in the alphabet.
 */
export const SALE_PROGRESS = `(SELECT MIN(status) FROM tr_kitchenticket
  WHERE salesNum = sale.salesNum AND status <> 'Batal')`;

/** What a till without a kitchen's screen has heard of its orders. */
const HEARD: Readonly<Record<string, TicketStatus>> = { IN_PROGRESS: "Diproses", READY: "Selesai" };

/** By the ids of the sale's lines. */
export async function readProgress(
  salesNum: string,
  tx: Statements,
): Promise<ReadonlyMap<string, Progress>> {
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
      const own = readTicketStatus(status);
      const known = (!ticketId && own === "Baru" && HEARD[readText(heard)]) || own;
      return [id, { status: known, askedAt: readText(createdAt) }];
    }),
  );
}

type Sale = { salesNum: string; clientId: string; at: string };

/** Without its progress, a dish is new to the kitchen. */
type Joining = { lineId: string; progress?: Progress | undefined };

export async function joinTickets(
  dishes: readonly Joining[],
  sale: Sale,
  tx: Statements,
): Promise<void> {
  for (const { lineId, progress } of dishes) {
    const ticketId =
      (await findTicket(sale.salesNum, progress?.status ?? "Baru", tx)) ??
      (await openTicket(`${JOINED}${newRowId()}`, progress, sale, tx));
    await tx.run("UPDATE tr_salesmenu SET ticketId = ? WHERE id = ?", [ticketId, lineId]);
  }
}

/** For a sale that begins with dishes of another one: the first of them make the ticket that every sale has. */
export async function beginTickets(
  dishes: readonly Joining[],
  sale: Sale,
  tx: Statements,
): Promise<void> {
  await openTicket(`kt-${sale.salesNum}`, dishes[0]?.progress, sale, tx);
  await joinTickets(dishes, sale, tx);
}

/** The backend's tickets have dishes of their own. */
async function findTicket(salesNum: string, status: TicketStatus, tx: Statements) {
  const ticket = await tx.queryFirst<{ id: string }>(
    `SELECT id FROM tr_kitchenticket
     WHERE salesNum = ? AND status = ? AND json_extract(COALESCE(pushed, '{}'), '$.items') IS NULL
     ORDER BY rowid LIMIT 1`,
    [salesNum, status],
  );
  return ticket?.id;
}

/** The backend hears of its dishes with their sale, and nothing waits to be told of the ticket itself. */
async function openTicket(
  id: string,
  { status, askedAt }: Partial<Progress> = {},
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

/** Once all its dishes have moved away or were voided, there is nothing left to make of a ticket. */
export async function closeEmptyTickets(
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

/** The backend knows one ticket of a sale, and has said that this is void. */
export async function closeJoinedTickets(
  salesNum: string,
  at: string,
  tx: Statements,
): Promise<void> {
  await tx.run(
    `UPDATE tr_kitchenticket SET status = 'Batal', updatedAt = ?
     WHERE salesNum = ? AND id LIKE '${JOINED}%'`,
    [at, salesNum],
  );
}
