import { askForConfirmation } from "../../base/alerts";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { getBranchId } from "../../session/binding";
import { loadBookings } from "../../shop/bookings/bookingList";
import { describeNextBooking } from "../../shop/bookings/keptTables";
import type { TargetTable } from "../../shop/orders/openTables";
import { joinTexts } from "../../ui/joinTexts";
import { TABLE_STATE_LOOKS } from "./tableTexts";

/**
 * If a table is occupied, merged or reserved, asks the cashier whether to give it to other guests
 * anyway. Returns whether these guests get the table.
 */
export async function confirmTableUse({ number, state }: TargetTable): Promise<boolean> {
  if (state === "kosong") return true;
  const placeholders = { no: number, state: tr(TABLE_STATE_LOOKS[state].key).toLowerCase() };
  const bookings = state === "dipesan" ? await loadBookings(getBranchId()).catch(() => []) : [];
  const expected = describeNextBooking(bookings, number);
  const question = joinTexts([expected, tr("tbl_ask_anyway")], "\n");
  return askForConfirmation(
    fillPlaceholders(tr("tbl_ask_title"), placeholders),
    question,
    tr("tbl_ask_go"),
  );
}
