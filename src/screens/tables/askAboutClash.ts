import { askToGoOn } from "../../base/alerts";
import { fill } from "../../base/i18n/fill";
import { tr } from "../../base/i18n/lookup";
import { type BookingDraft, findClash } from "../../shop/bookings/bookings";

/**
 * Asks the cashier if another booking has the table less than an hour earlier or later. Returns
 * whether to save the booking. Rejects if the bookings can't be read. `id`: that of an edited
 * booking.
 */
export async function askAboutClash(
  branchId: string,
  draft: BookingDraft,
  id?: string,
): Promise<boolean> {
  const other = await findClash(branchId, draft, id);
  if (!other) return true;
  const words = { t: other.table, n: other.name, j: other.time };
  const title = fill(tr("bok_clash_title"), words);
  return askToGoOn(title, fill(tr("bok_clash_body"), words), tr("bok_clash_save"));
}
