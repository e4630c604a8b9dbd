import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { TODAY, TOMORROW } from "../../shop/bookings/bookingRecord";
import { tableLabel } from "../../shop/bookings/bookingTables";
import { AppText } from "../../ui/AppText";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { ChoiceGrid } from "../../ui/ChoiceGrid";
import { AppInput, type InputProps } from "../../ui/Input";
import { colors, useHasWideContent, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { BookingForm } from "./useBookingForm";

export function BookingFields({ form }: { form: BookingForm }) {
  const { t } = useLang();
  const hasRoom = useHasWideContent();
  const { draft, editedId, tables, isTableFitted, change, setGuests, chooseTable } = form;

  const guests = (
    <Field
      label={t("bok_pax_label")}
      placeholder={t("bok_pax_ph")}
      inputMode="numeric"
      value={draft.guests}
      onChangeText={setGuests}
    />
  );
  const time = (
    <Field
      label={t("bok_time_label")}
      placeholder={t("bok_time_ph")}
      value={draft.time}
      onChangeText={(text) => change({ time: text })}
    />
  );
  const date = (
    <Labelled label={t("hist_f_date")}>
      <SegmentedControl
        choices={[TODAY, TOMORROW]}
        labelOf={(each) => t(each === TODAY ? "qel_today" : "bok_tomorrow")}
        chosen={draft.date}
        onChoose={(each) => change({ date: each, day: undefined })}
      />
    </Labelled>
  );
  return (
    <View style={styles.fields}>
      <View style={styles.title}>
        <AppText accessibilityRole="header" weight="bold" size={18}>
          {t(editedId ? "bok_edit_title" : "bok_new")}
        </AppText>
        <AppText color={colors.muted}>{t(editedId ? "bok_edit_hint" : "bok_form_hint")}</AppText>
      </View>
      <View style={styles.row}>
        <Field
          label={t("bok_name_label")}
          placeholder={t("bok_name_ph")}
          value={draft.name}
          onChangeText={(text) => change({ name: text })}
        />
        <Field
          label={t("bok_phone_label")}
          placeholder={t("bok_phone_ph")}
          inputMode="tel"
          value={draft.phone}
          onChangeText={(text) => change({ phone: text })}
        />
      </View>
      <View style={styles.row}>
        <View style={styles.guests}>{guests}</View>
        {hasRoom ? <View style={styles.date}>{date}</View> : null}
        <View style={styles.time}>{time}</View>
      </View>
      {hasRoom ? null : date}
      <Labelled label={t("c_table")}>
        {isTableFitted ? (
          <AppText size={13} color={colors.muted} style={styles.hint}>
            {t("bok_auto_table")}
          </AppText>
        ) : null}
        <ChoiceGrid
          options={tables.map((table) => ({ value: table.no, ...tableLabel(table) }))}
          value={draft.table}
          perRow={hasRoom ? 4 : 3}
          onChange={chooseTable}
        />
      </Labelled>
      <View style={styles.row}>
        <Field
          label={t("kit_note")}
          placeholder={t("kit_note")}
          value={draft.note}
          onChangeText={(text) => change({ note: text })}
        />
      </View>
      <AppText size={13} color={colors.muted}>
        {`${t("bok_example")}: Budi · 4 ${t("guests")} · ${t("c_table")} A2 · 19:00.`}
      </AppText>
    </View>
  );
}

function Field(props: InputProps) {
  return (
    <View style={styles.field}>
      <AppInput {...props} boxStyle={styles.box} />
    </View>
  );
}

function Labelled({ label, children }: { label: string; children: ReactNode }) {
  const wide = useIsWide();
  return (
    <View style={styles.labelled}>
      <AppText size={wide ? 15 : 14}>{label}</AppText>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { gap: 12 },
  title: { gap: 4 },
  row: { flexDirection: "row", gap: 12 },
  field: { flex: 1 },
  guests: { flex: 4 },
  date: { flex: 7 },
  time: { flex: 5 },
  box: { height: 48, paddingHorizontal: 14 },
  labelled: { gap: 8 },
  hint: { marginTop: -6 },
});
