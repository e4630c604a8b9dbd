import { initDb, query } from "../../base/db/database";
import { buildKitchenTicketBytes, type KitchenTicketPrint } from "../printing/documents";
import type { QueuedTicket } from "../printing/printJob";
import { isForAddedDishes } from "./dishTickets";
import { readStoredTicket } from "./storedTickets";
import { shownMode, tableOf } from "./ticket";
import { isOverEightHoursOld } from "./ticketAge";

/**
 * Decides how a ticket is printed that was queued for its printer. true: unchanged. false: not at
 * all, because it is over eight hours old, or its dishes were served or voided since. Otherwise
 * returns a new printout, with the dishes that are still on the ticket and the table where its
 * guests sit now. `ticket`: undefined if the document doesn't say which ticket it is; it is then
 * printed unchanged.
 */
export async function reviewQueuedTicket(
  ticket: QueuedTicket | undefined,
  madeAt: string,
): Promise<boolean | Uint8Array> {
  if (!ticket) return true;
  if (await isOverEightHoursOld(madeAt, ticket.clockLead)) return false;
  await initDb();
  const { id, salesNum } = ticket;
  const tickets = await query<Record<"id" | "status" | "updatedAt", string>>(
    `SELECT id, status, updatedAt FROM tr_kitchenticket
     WHERE id = ?1 OR (salesNum = ?2 AND salesNum <> '')`,
    [id, salesNum],
  );
  // The backend's ticket for a sale of this device has another id than the stored one.
  const stored =
    tickets.find((each) => each.id === id) ?? tickets.find((each) => !isForAddedDishes(each.id));
  const isServedOrVoid = ["Selesai", "Batal"].includes(stored?.status ?? "");
  if (isServedOrVoid) return (stored?.updatedAt ?? "") < madeAt;
  const { content } = ticket;
  const current = content && stored && (await readStoredTicket(stored.id));
  if (!content || !current || current.items.length === 0) return true;
  // The backend's ticket for a sale of this device may have more dishes than the stored one. So
  // none of its dishes is left out.
  const items =
    current.id === id ? findRemainingDishes(content.items, current.items) : content.items;
  const tableAndMode = {
    table: tableOf(current) || content.table,
    mode: shownMode(current) || content.mode,
  };
  return items.length > 0 && buildKitchenTicketBytes({ ...content, ...tableAndMode, items });
}

type Dishes = KitchenTicketPrint["items"];

/**
 * Returns the printed dishes that are still on the ticket, with their present notes. Dishes that
 * were added since may be on another printout, so they are left out.
 */
function findRemainingDishes(printed: Dishes, current: Dishes): Dishes {
  const printedCounts = new Map<string, number>();
  for (const { name, qty } of printed)
    printedCounts.set(name, (printedCounts.get(name) ?? 0) + qty);
  return current.flatMap((dish) => {
    const before = printedCounts.get(dish.name) ?? 0;
    const qty = Math.min(dish.qty, before);
    printedCounts.set(dish.name, before - qty);
    return qty > 0 ? [{ ...dish, qty }] : [];
  });
}
