import { askForConfirmation } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { type BookingDraft, findConflictingBooking } from "../../shop/bookings/bookings";

/**
 * If another booking has the same table less than an hour earlier or later, asks the cashier
 * whether to save anyway. Returns whether the booking should be saved. Rejects if the bookings
 * can't be read. `id`: the booking that is being edited; left out for a new one.
 */
export async function confirmBookingClash(
  branchId: string,
  draft: BookingDraft,
  id?: string,
): Promise<boolean> {
  const other = await findConflictingBooking(branchId, draft, id);
  if (!other) return true;
  const placeholders = { t: other.table, n: other.name, j: other.time };
  const title = fillPlaceholders(tr("bok_clash_title"), placeholders);
  return askForConfirmation(
    title,
    fillPlaceholders(tr("bok_clash_body"), placeholders),
    tr("bok_clash_save"),
  );
}
