/*
 * Edits where an order sits and for whom: section, table, guests, name and order mode, with the
 * tables and their states given by the parent. The parent holds the values and gets each change
 * through a callback. The one state kept here is the section being looked at, which can differ
 * from that of the order's table. Choosing a section either moves the order at once or only
 * changes the list, depending on whether a free table is found.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { findFreeTableNo, findTableByNumber, type SeatTable } from "../../shop/orders/openTables";
import { AppText } from "../../ui/AppText";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { AppInput } from "../../ui/Input";
import { Panel } from "../../ui/Panel";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { TABLE_STATE_LOOKS } from "../tables/tableTexts";

type SeatingFormProps = {
  /**
   * The sections and their order on screen come from this list too, so a section without tables
   * isn't offered.
   */
  tables: readonly SeatTable[];
  /** The number of the chosen table; empty if none is chosen. */
  table: string;
  /** The number of guests as typed. It isn't saved. */
  guests: string;
  customer: string;
  mode: string;
  modes: readonly string[];
  onTable: (table: string) => void;
  onGuests: (text: string) => void;
  onCustomer: (text: string) => void;
  onMode: (mode: string) => void;
};

export function SeatingForm(props: SeatingFormProps) {
  const { tables, table, guests, customer, mode, modes } = props;
  const { onTable, onGuests, onCustomer, onMode } = props;
  const { t } = useLang();
  // The Set drops repeats and keeps the order of first appearance: tables in A, B, A give the
  // sections A, B.
  const sections = [...new Set(tables.map(({ section }) => section))];
  // Undefined if no table is chosen or the number isn't in the list.
  const ownSection = findTableByNumber(tables, table)?.section;
  // The section whose tables are listed; if empty, that of the order's table. Choosing a section
  // moves the order to a free table there. If there is none, the order keeps its table, and only
  // the listed tables change.
  const [shownSection, setShownSection] = useState("");
  // The looked-at section wins, then that of the order's table, then the first one. `||` is needed
  // for `shownSection` because its unset value is an empty string, which `??` would let through.
  // With no tables at all the result is empty and no table is listed.
  const chosen = shownSection || (ownSection ?? sections[0] ?? "");
  const tablesOf = (section: string) => tables.filter((each) => each.section === section);
  const changeSection = (section: string) => {
    // Choosing the listed section again must not move the order to another table.
    if (section === chosen) return;
    // Going back to the order's own section looks for no free table, so the order stays where it
    // is.
    const freeTable = section === ownSection ? "" : findFreeTableNo(tablesOf(section));
    // Say the order is in A and B is chosen. If B has a free table, the state is cleared and the
    // order moves, so the list follows the new table's section. If B is full, the state becomes B
    // and the order stays in A.
    setShownSection(freeTable ? "" : section);
    if (freeTable) onTable(freeTable);
  };
  // Gives the small text beside a table number. A table in the state "kosong" gets none, and
  // neither does a number that isn't found, since it is treated as "kosong".
  const stateTextOf = (number: string) => {
    const state = findTableByNumber(tables, number)?.state ?? "kosong";
    return state === "kosong" ? "" : t(TABLE_STATE_LOOKS[state].key);
  };
  return (
    <Panel>
      <Label text={t("section")} />
      <ChoiceChips
        choices={sections}
        labelOf={(each) => each}
        chosen={chosen}
        onChoose={changeSection}
      />
      <Label text={t("table")} />
      <ChoiceChips
        choices={tablesOf(chosen).map(({ number }) => number)}
        labelOf={(each) => each}
        detailOf={stateTextOf}
        chosen={table}
        onChoose={onTable}
      />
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

const styles = StyleSheet.create({
  fields: { flexDirection: "row", gap: 12 },
  guests: { flex: 1 },
  name: { flex: 2 },
  field: { height: 48, paddingHorizontal: 14 },
});
