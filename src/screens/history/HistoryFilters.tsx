/*
 * Shows the search field and the date, status and payment filters above the sales history. The
 * filter itself belongs to the parent: each change is sent up as a complete new filter and comes
 * back through the props. The only state kept here is which field's picker is open. Wide and
 * narrow screens arrange the same search field and buttons differently and share one picker
 * dialog.
 */
import { useState } from "react";
import { Keyboard, StyleSheet, TouchableOpacity, View } from "react-native";
import {
  type HistoryFilter,
  isFiltered,
  listHistoryDates,
  listHistoryMethods,
  NO_FILTER,
} from "../../shop/history/historyList";
import {
  HISTORY_STATUSES,
  type HistoryStatus,
  type HistoryTxn,
  methodName,
} from "../../shop/history/historyTxn";
import { AppButton } from "../../ui/Button";
import { ChoiceGrid } from "../../ui/ChoiceGrid";
import { Dialog } from "../../ui/Dialog";
import { AppInput } from "../../ui/Input";
import { Search, X } from "../../ui/icons";
import { ScrollView } from "../../ui/scrolling";
import { TextLink } from "../../ui/TextLink";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { FilterButton } from "./FilterButton";
import { SALE_STATUS_KEYS } from "./statusKeys";

type HistoryFiltersProps = {
  /**
   * All sales of the list, whatever the filter is. The dates and payment methods to choose from are
   * taken from them.
   */
  sales: readonly HistoryTxn[];
  /**
   * For date, status and payment, null means that the field doesn't restrict the list. The search
   * is always a text.
   */
  filter: HistoryFilter;
  onChange: (filter: HistoryFilter) => void;
};

/**
 * These names are also keys of HistoryFilter, since they are used to read and write the filter
 * directly.
 */
type FilterField = "date" | "status" | "payment";

export function HistoryFilters({ sales, filter, onChange }: HistoryFiltersProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const [pickedField, setPickedField] = useState<FilterField | null>(null);

  const fields = {
    date: { title: t("hist_pick_date"), label: t("hist_f_date") },
    status: { title: t("hist_f_status"), label: t("hist_f_status") },
    payment: { title: t("hist_f_payment"), label: t("hist_f_payment") },
  };
  // The statuses are a fixed list, while dates and methods are collected from the sales. Because
  // those are the unfiltered sales, choosing one date doesn't remove the others from the picker.
  const valuesOf = (field: FilterField): readonly string[] => {
    if (field === "status") return HISTORY_STATUSES;
    return field === "payment" ? listHistoryMethods(sales) : listHistoryDates(sales);
  };
  // The cast holds for values that come from HISTORY_STATUSES, which is where the picker gets
  // them.
  const labelOf = (field: FilterField, value: string) => {
    if (field === "status") return t(SALE_STATUS_KEYS[value as HistoryStatus]);
    return field === "payment" ? methodName(value) : value;
  };
  const close = () => setPickedField(null);
  // Replaces only the picked field and keeps the rest. With "payment" open, "Tunai" gives the same
  // filter with payment "Tunai", and null, from the "All" button, lifts that restriction. The
  // picker closes either way.
  const choose = (value: string | null) => {
    if (pickedField) onChange({ ...filter, [pickedField]: value });
    close();
  };

  // Every keystroke goes straight to the parent, so the list doesn't wait for a submit. That is
  // why the search button on narrow screens only needs to hide the keyboard.
  const search = (
    <AppInput
      accessibilityLabel={t("hist_search_label")}
      placeholder={t("hist_search_ph")}
      value={filter.search}
      onChangeText={(text) => onChange({ ...filter, search: text })}
      autoCapitalize="none"
      autoCorrect={false}
      returnKeyType="search"
      submitBehavior="blurAndSubmit"
      right={wide ? <Search size={20} color={colors.muted} /> : undefined}
      boxStyle={styles.field}
    />
  );
  // A field without a value shows its own name. Once a value is chosen, the button shows that
  // value instead and changes its colours.
  const buttons = (["date", "status", "payment"] as const).map((field) => {
    const value = filter[field];
    return (
      <FilterButton
        key={field}
        label={value === null ? fields[field].label : labelOf(field, value)}
        isChosen={value !== null}
        onPress={() => setPickedField(field)}
      />
    );
  });
  // Only shown while something is filtered. It replaces the whole filter at once, unlike the "All"
  // button of a picker, which resets one field.
  const clear = isFiltered(filter) ? (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel={t("hist_clear")}
      onPress={() => onChange(NO_FILTER)}
      style={[styles.clear, wide && styles.wideClear]}
    >
      <X size={20} color={colors.navy} />
    </TouchableOpacity>
  ) : null;

  // On narrow screens the filter buttons scroll sideways, but the clear button stays outside the
  // scrolling part so that long values can't push it out of sight. In the picker, a null value is
  // passed to the grid as an empty text, and the "All" button is highlighted instead of an option.
  return (
    <>
      {wide ? (
        <View style={[styles.row, styles.wrap]}>
          <View style={[styles.search, styles.broad]}>{search}</View>
          <View style={styles.row}>
            {buttons}
            {clear}
          </View>
        </View>
      ) : (
        <View style={styles.rows}>
          <View style={styles.row}>
            <View style={styles.search}>{search}</View>
            <AppButton
              variant="navy"
              size="md"
              fullWidth={false}
              title={t("hist_search_btn")}
              onPress={Keyboard.dismiss}
              style={styles.find}
            />
          </View>
          <View style={styles.row}>
            <ScrollView
              horizontal
              showsHorizontalScrollIndicator={false}
              contentContainerStyle={styles.buttons}
            >
              {buttons}
            </ScrollView>
            {clear}
          </View>
        </View>
      )}
      {pickedField ? (
        <Dialog
          title={fields[pickedField].title}
          isSheet
          onClose={close}
          foot={
            <>
              <AppButton
                variant={filter[pickedField] === null ? "navy" : "secondary"}
                title={t("c_all")}
                onPress={() => choose(null)}
              />
              <TextLink title={t("c_cancel")} onPress={close} style={styles.cancel} />
            </>
          }
        >
          <View style={styles.picker}>
            <ChoiceGrid
              options={valuesOf(pickedField).map((value) => ({
                value,
                label: labelOf(pickedField, value),
              }))}
              value={filter[pickedField] ?? ""}
              perRow={2}
              onChange={choose}
            />
          </View>
        </Dialog>
      ) : null}
    </>
  );
}

/**
 * The search field starts from a width of 200 on wide screens and grows into the free space. When
 * the buttons no longer fit beside it, they move to the next row as one group.
 */
const styles = StyleSheet.create({
  rows: { gap: 8 },
  row: { flexDirection: "row", gap: 8 },
  // Chosen values can be long, so the buttons may wrap onto a second row.
  wrap: { flexWrap: "wrap" },
  search: { flex: 1 },
  broad: { flexBasis: 200 },
  field: { height: 48, paddingHorizontal: 14, borderRadius: radius.lg },
  find: { height: 48, borderRadius: radius.lg },
  buttons: { gap: 6 },
  clear: {
    alignItems: "center",
    justifyContent: "center",
    width: 44,
    height: 44,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  wideClear: { width: 48, height: 48 },
  picker: { marginTop: 16 },
  cancel: { alignSelf: "center", marginBottom: -12 },
});
