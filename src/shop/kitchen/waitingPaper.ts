import { initDb, queryFirst } from "../../base/db/database";
import type { TicketOnPaper } from "../printing/printJob";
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
  const over = await queryFirst(
    `SELECT 1 FROM tr_kitchenticket
     WHERE (id IN (?1, 'kt-' || ?2) OR (salesNum = ?2 AND salesNum <> ''))
       AND status IN ('Selesai', 'Batal') AND updatedAt >= ?3`,
    [ticket.id, ticket.salesNum, madeAt],
  );
  return over === null;
}
