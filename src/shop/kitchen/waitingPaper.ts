import { initDb, query } from "../../base/db/database";
import type { TicketOnPaper } from "../printing/printJob";
import { isOfJoined } from "./dishTickets";
import { isFresh } from "./ticketAge";

/**
 * Whether the cook still needs a paper that has waited for its printer: not when hours have gone by, or the ticket
 * was served or voided meanwhile. A ticket that isn't stored any more says nothing.
 */
export async function isPaperWanted(
  ticket: TicketOnPaper | undefined,
  madeAt: string,
): Promise<boolean> {
  if (!isFresh(Date.parse(madeAt), Date.now())) return false;
  if (!ticket) return true;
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
  return !isOver || (stored?.updatedAt ?? "") < madeAt;
}
