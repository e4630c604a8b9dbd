import { appAlert } from "../../base/alerts";
import { fill } from "../../base/i18n/fill";
import { getLang } from "../../base/i18n/language";
import { tr } from "../../base/i18n/lookup";
import { type BookingDraft, findClash } from "../../shop/bookings/bookings";

// The text table has no words for these.
const ownTexts = {
  id: {
    title: "Meja {t} sudah dipesan",
    question: "Atas nama {n}, jam {j}. Pesan juga untuk tamu ini?",
    goOn: "Tetap Simpan",
  },
  en: {
    title: "Table {t} is already booked",
    question: "For {n}, at {j}. Book it for these guests too?",
    goOn: "Book Anyway",
  },
};

/** Whether the booking is to be saved: others may have the table for that hour. Rejects when nobody can tell. */
export async function askAboutClash(
  branchId: string,
  draft: BookingDraft,
  id?: string,
): Promise<boolean> {
  const other = await findClash(branchId, draft, id);
  if (!other) return true;
  const { title, question, goOn } = ownTexts[getLang()];
  const words = { t: other.table, n: other.name, j: other.time };
  return new Promise((resolve) =>
    appAlert(fill(title, words), fill(question, words), [
      { text: tr("cm_cancel"), style: "cancel", onPress: () => resolve(false) },
      { text: goOn, onPress: () => resolve(true) },
    ]),
  );
}
