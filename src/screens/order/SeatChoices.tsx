/*
 * Lets the cashier choose a section, table and order mode, and type the number of guests and a
 * name, with the tables taken from the fixed floor plan. All values come from the parent and each
 * change goes back through a callback, so nothing is stored here. The section isn't a value of its
 * own: it is derived from the table on each render.
 */
import { StyleSheet, View } from "react-native";
import { FLOOR_PLAN, FLOOR_SECTIONS, sectionOf } from "../../shop/tables/floorPlan";
import { AppText } from "../../ui/AppText";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { AppInput } from "../../ui/Input";
import { Panel } from "../../ui/Panel";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type SeatChoicesProps = {
  table: string;
  /** As typed; it is only shown. */
  guests: string;
  customer: string;
  mode: string;
  modes: readonly string[];
  /**
   * Called for a chosen table and also for a chosen section, which is passed on as that section's
   * first table.
   */
  onTable: (table: string) => void;
  onGuests: (text: string) => void;
  onCustomer: (text: string) => void;
  /**
   * Receives one of the entries of `modes`, which serve both as values and as labels.
   */
  onMode: (mode: string) => void;
};

export function SeatChoices(props: SeatChoicesProps) {
  const { table, guests, customer, mode, modes, onTable, onGuests, onCustomer, onMode } = props;
  const { t } = useLang();
  // Has no value for a table that isn't in the plan, for example when none is chosen yet. Then no
  // section is highlighted.
  const section = sectionOf(table);
  // Falls back to the tables of "Dalam" so that there is a list to choose from even when the
  // section is unknown.
  const tables: readonly string[] = FLOOR_PLAN[section ?? "Dalam"];
  return (
    <Panel>
      <Label text={t("section")} />
      <ChoiceChips
        choices={FLOOR_SECTIONS}
        labelOf={(each) => each}
        chosen={section ?? null}
        onChoose={(each) => onTable(FLOOR_PLAN[each][0])}
      />
      <Label text={t("table")} />
      <ChoiceChips choices={tables} labelOf={(each) => each} chosen={table} onChoose={onTable} />
      <View style={styles.fields}>
        <View style={styles.guests}>
          <AppInput
            label={t("pax")}
            placeholder="2"
            inputMode="numeric"
            value={guests}
            onChangeText={onGuests}
            boxStyle={styles.field}
          />
        </View>
        <View style={styles.name}>
          <AppInput
            label={t("guestName")}
            placeholder={t("guestName")}
            value={customer}
            onChangeText={onCustomer}
            boxStyle={styles.field}
          />
        </View>
      </View>
      <Label text={t("txMode")} />
      <ChoiceChips choices={modes} labelOf={(each) => each} chosen={mode} onChoose={onMode} />
    </Panel>
  );
}

function Label({ text }: { text: string }) {
  return (
    <AppText weight="medium" size={15} color={colors.muted}>
      {text}
    </AppText>
  );
}

/**
 * The name field gets twice the width of the guests field, as flex 2 stands against flex 1.
 */
const styles = StyleSheet.create({
  fields: { flexDirection: "row", gap: 12 },
  guests: { flex: 1 },
  name: { flex: 2 },
  field: { height: 48, paddingHorizontal: 14 },
});
