/*
 * Checks a few typed fields, stores them as a booking and labels the table on the floor. The input
 * belongs to the caller and comes in as `booking`, with changes going out through `onBooking`;
 * only the warning is kept here. Saving runs in a fixed order: check the input, ask about a clash,
 * create the booking, reload the bookings for the label, close.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { getBranchId } from "../../session/binding";
import { loadBookings } from "../../shop/bookings/bookingList";
import { createBooking, createQuickDraft } from "../../shop/bookings/bookings";
import { isValidBookingTime } from "../../shop/bookings/bookingTimes";
import { describeNextBooking } from "../../shop/bookings/keptTables";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { Foot } from "../../ui/Foot";
import { AppInput } from "../../ui/Input";
import { SheetPage } from "../../ui/Sheet";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { confirmBookingClash } from "./confirmBookingClash";
import type { TablePageProps } from "./tablePages";

/** A short form that books this table for today. */
export function QuickBookingPage(props: TablePageProps) {
  const { table, floor, booking: fields, onBooking, onPage, onClose } = props;
  const { t } = useLang();
  const [, run] = useBusy();
  const [warning, setWarning] = useState("");

  const save = async () => {
    // Trimmed before the checks, so a name of spaces counts as missing. The draft gets the trimmed
    // values, while the number of guests is passed on as typed.
    const [name, time] = [fields.name.trim(), fields.time.trim()];
    if (!name) return setWarning(t("tbl_bk_need_name"));
    if (!isValidBookingTime(time)) return setWarning(t("tbl_bk_need_time"));
    setWarning("");
    const draft = createQuickDraft({ table: table.number, name, time, guests: fields.pax });
    try {
      // Inside the `try`, so if the clash can't be checked, the error is shown and no booking is
      // created. A refusal leaves the form open with its input.
      if (!(await confirmBookingClash(getBranchId(), draft))) return;
      await createBooking(getBranchId(), draft);
    } catch {
      return setWarning(t("shift_db_error"));
    }
    // The booking is already stored here. A failed reload therefore counts as an empty list and
    // shows no error, which could lead the cashier to save the same booking twice.
    const bookings = await loadBookings(getBranchId()).catch(() => []);
    // The label is worked out from the reloaded list, not from the draft. Bookings are matched by
    // the table's number, but the floor's labels are keyed by its id.
    floor.nameGuests({ [table.id]: describeNextBooking(bookings, table.number) });
    onClose();
  };
  const field = (name: keyof typeof fields, placeholder: string) => ({
    placeholder,
    accessibilityLabel: placeholder,
    value: fields[name],
    // Replaces one field and copies the others, so typing a time keeps the name and the guests.
    onChangeText: (text: string) => onBooking({ ...fields, [name]: text }),
  });
  return (
    <SheetPage
      title={`${t("tbl_book")} ${table.no}`}
      leaveTitle={t("cm_cancel")}
      onLeave={() => onPage("table")}
      foot={
        <Foot>
          <AppButton size="xl" title={t("tbl_save_book")} onPress={() => void run(save)} />
        </Foot>
      }
    >
      <AppText size={15} color={colors.muted} style={styles.words}>
        {t("tbl_book_hint")}
      </AppText>
      <AppInput {...field("name", t("tbl_bk_name_ph"))} autoFocus />
      <View style={styles.row}>
        <View style={styles.half}>
          <AppInput {...field("time", t("tbl_bk_time_ph"))} />
        </View>
        <View style={styles.half}>
          <AppInput {...field("pax", t("tbl_bk_pax_ph"))} inputMode="numeric" />
        </View>
      </View>
      {warning ? <ErrorRow text={warning} /> : null}
    </SheetPage>
  );
}

const styles = StyleSheet.create({
  words: { paddingHorizontal: 4, lineHeight: 21 },
  row: { flexDirection: "row", gap: 8 },
  half: { flex: 1 },
});
