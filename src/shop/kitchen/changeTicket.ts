/** Changes stored kitchen tickets, after a message from the backend or a tap of the cook. */

import { createTransactionOutbox } from "../../backend/outbox/transactionOutbox";
import { getDb, initDb, query, type Statements, withTransaction } from "../../base/db/database";
import { parseJson, readRecord } from "../../base/reading";
import { isForAddedDishes, voidAddedTickets } from "./dishTickets";
import type { PushedTicket } from "./pushTicket";
import { readTicketStatus, statusesBefore, type TicketStatus } from "./ticket";
import { isLongAgo } from "./ticketAge";

type StoredTicket = Record<"id" | "status", string> & Record<"pushed" | "createdAt", string | null>;

/**
 * Stores a ticket that the backend has sent. It writes nothing to the tables for sales. Returns
 * "new" if the ticket is new and has to be cooked, but only once for each ticket; null if nothing
 * has changed. Rejects if the database fails.
 */
export async function cachePushTicket(pushed: PushedTicket): Promise<"new" | "changed" | null> {
  await initDb();
  // After each interruption, the backend sends the tickets of many hours again. New tickets would
  // wait for seconds if each of those took a transaction. If this read fails, the transaction finds
  // out whether the file is damaged.
  const known = await findMatchingTicket(pushed, getDb()).catch(() => null);
  if (known && !findChange(known, pushed)) return null;
  return withTransaction(async (tx) => {
    const stored = await findMatchingTicket(pushed, tx);
    const at = new Date().toISOString();
    if (!stored) {
      await tx.run(
        `INSERT INTO tr_kitchenticket
           (id, ticketNo, salesNum, client_id, status, createdAt, updatedAt, syncDate, pushed)
         VALUES (?1, ?2, ?3, (SELECT client_id FROM tr_saleshead WHERE salesNum = ?3), ?4, ?5, ?6, ?6, ?7)`,
        [
          pushed.id,
          pushed.no,
          pushed.salesNum,
          pushed.status,
          new Date(pushed.askedAt).toISOString(),
          at,
          JSON.stringify(pushed.content),
        ],
      );
      return pushed.status === "Baru" ? "new" : "changed";
    }
    const change = findChange(stored, pushed);
    if (!change) return null;
    await tx.run("UPDATE tr_kitchenticket SET status = ?, pushed = ?, updatedAt = ? WHERE id = ?", [
      change.status,
      change.content,
      at,
      stored.id,
    ]);
    if (change.status === "Batal" && stored.status !== "Batal")
      await voidAddedTickets(pushed.salesNum, at, tx);
    if (stored.pushed !== null || pushed.status !== "Baru" || stored.status !== "Baru")
      return "changed";
    // After an outage, the backend may also send old tickets of this till's own sales. The kitchen
    // has had those before.
    return isLongAgo(Date.parse(stored.createdAt ?? ""), Date.now()) ? "changed" : "new";
  });
}

/**
 * Returns the stored ticket's new status and content; null if both stay as they are. The status
 * never goes back.
 */
function findChange(stored: StoredTicket, pushed: PushedTicket) {
  const { items, ...rest } = pushed.content;
  const content = JSON.stringify(isOwnTicket(stored) ? rest : pushed.content);
  const isLaterStatus = statusesBefore(pushed.status).includes(readTicketStatus(stored.status));
  if (!isLaterStatus && content === stored.pushed) return null;
  return { status: isLaterStatus ? pushed.status : stored.status, content };
}

/**
 * Finds the stored ticket for a ticket from the backend. The backend has other ids than this
 * device, so tickets of this device's sales are found by the sales number.
 */
async function findMatchingTicket(
  { id, salesNum }: PushedTicket,
  tx: Statements,
): Promise<StoredTicket | undefined> {
  const rows = await tx.query<StoredTicket>(
    `SELECT id, status, pushed, createdAt FROM tr_kitchenticket
     WHERE id IN (?1, 'kt-' || ?2) OR (salesNum = ?2 AND salesNum <> '')`,
    [id, salesNum],
  );
  return (
    rows.find((row) => isOwnTicket(row) && !isForAddedDishes(row.id)) ??
    rows.find((row) => row.id === id)
  );
}

/**
 * Whether this device made the ticket itself, for a sale. The dishes of such a ticket are read from
 * the sale.
 */
function isOwnTicket({ pushed }: StoredTicket): boolean {
  return !("items" in readRecord(parseJson(pushed ?? "")));
}

/** The statuses of the sale's tickets, without this ticket and without void ones. */
export async function listStatusesOfOtherTickets(
  id: string,
  salesNum: string,
): Promise<TicketStatus[]> {
  if (salesNum === "") return [];
  const otherTickets = await query<{ status: string }>(
    "SELECT status FROM tr_kitchenticket WHERE salesNum = ? AND id <> ? AND status <> 'Batal'",
    [salesNum, id],
  );
  return otherTickets.map(({ status }) => readTicketStatus(status));
}

/**
 * Moves a ticket forward to this status, and queues the change for the backend. Returns false if
 * the ticket isn't stored, or already has this status or a later one.
 */
export async function persistKitchenStatus(id: string, status: TicketStatus): Promise<boolean> {
  return changeTicketStatus(id, status, statusesBefore(status));
}

/**
 * Sets a ticket back to its former status, because the backend has refused the new one. Does
 * nothing if the status has changed again since.
 */
export async function undoTicketStatus(
  id: string,
  status: TicketStatus,
  before: TicketStatus,
): Promise<void> {
  await changeTicketStatus(id, before, [status]);
}

async function changeTicketStatus(id: string, to: TicketStatus, from: readonly TicketStatus[]) {
  await initDb();
  return withTransaction(async (tx) => {
    const { changes } = await tx.run(
      `UPDATE tr_kitchenticket SET status = ?, updatedAt = ?
       WHERE id = ? AND status IN (SELECT value FROM json_each(?))`,
      [to, new Date().toISOString(), id, JSON.stringify(from)],
    );
    if (changes === 0) return false;
    await createTransactionOutbox(tx).add("tr_kitchenticket", id, "update");
    return true;
  });
}
