import { initDb, query } from "../../base/db/database";
import { buildKitchenTicketBytes, type KitchenTicketPrint } from "../printing/documents";
import type { TicketOnPaper } from "../printing/printJob";
import { isOfJoined } from "./dishTickets";
import { readStoredTicket } from "./storedTickets";
import { shownMode, tableOf } from "./ticket";
import { hasCertainlyWaited } from "./ticketAge";

/**
 * What the cook still needs of a paper that has waited for its printer: nothing after eight hours, or when the ticket was
 * served or voided meanwhile, and else the dishes that are still on the ticket, for where its guests are by now. One that
 * isn't stored any more says nothing.
 */
export async function reviewPaper(
  ticket: TicketOnPaper | undefined,
  madeAt: string,
): Promise<boolean | Uint8Array> {
  if (!ticket) return true;
  if (await hasCertainlyWaited(madeAt, ticket.clockLead)) return false;
  await initDb();
  const { id, salesNum } = ticket;
  const tickets = await query<Record<"id" | "status" | "updatedAt", string>>(
    `SELECT id, status, updatedAt FROM tr_kitchenticket
     WHERE id = ?1 OR (salesNum = ?2 AND salesNum <> '')`,
    [id, salesNum],
  );
  // What was sold here has another id at the backend.
  const stored =
    tickets.find((each) => each.id === id) ?? tickets.find((each) => !isOfJoined(each.id));
  const isOver = ["Selesai", "Batal"].includes(stored?.status ?? "");
  if (isOver) return (stored?.updatedAt ?? "") < madeAt;
  const { content } = ticket;
  const now = content && stored && (await readStoredTicket(stored.id));
  if (!content || !now || now.items.length === 0) return true;
  // The backend's ticket of what was sold here may have more dishes than the one here.
  const items = now.id === id ? findLeft(content.items, now.items) : content.items;
  const place = { table: tableOf(now) || content.table, mode: shownMode(now) || content.mode };
  return items.length > 0 && buildKitchenTicketBytes({ ...content, ...place, items });
}

type Dishes = KitchenTicketPrint["items"];

/** As they are now. What has joined the ticket since may be on another paper, and isn't added. */
function findLeft(printed: Dishes, now: Dishes): Dishes {
  const open = new Map<string, number>();
  for (const { name, qty } of printed) open.set(name, (open.get(name) ?? 0) + qty);
  return now.flatMap((dish) => {
    const before = open.get(dish.name) ?? 0;
    const qty = Math.min(dish.qty, before);
    open.set(dish.name, before - qty);
    return qty > 0 ? [{ ...dish, qty }] : [];
  });
}
