import { StyleSheet, TouchableOpacity, View } from "react-native";
import { TABLE_STATES, type TableState } from "../../shop/tables/tableStates";
import { AppText } from "../../ui/AppText";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { TableStateDot } from "./TableStateDot";
import { ALL_SECTIONS, sectionName, TABLE_STATE_LOOKS } from "./tableTexts";

type FloorFilter = { section: string; state: TableState | null };

export const NO_FLOOR_FILTER: FloorFilter = { section: ALL_SECTIONS, state: null };

type FloorFiltersProps = {
  sections: readonly string[];
  filter: FloorFilter;
  onChange: (filter: FloorFilter) => void;
};

/**
 * Filters the tables by section and by state. A table must match both. Only "All" removes a filter
 * again, and it removes both. The states' colours are also the legend of the map.
 */
export function FloorFilters({ sections, filter, onChange }: FloorFiltersProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const { section, state } = filter;
  const choices = (
    <>
      <Choice
        label={sectionName(ALL_SECTIONS, t)}
        isChosen={section === ALL_SECTIONS && state === null}
        onPress={() => onChange(NO_FLOOR_FILTER)}
      />
      {sections.map((each) => (
        <Choice
          key={each}
          label={sectionName(each, t)}
          isChosen={each === section}
          onPress={() => onChange({ section: each, state })}
        />
      ))}
      <View style={hasSideColumn ? styles.line : styles.upright} />
      {TABLE_STATES.map((each) => (
        <Choice
          key={each}
          state={each}
          label={t(TABLE_STATE_LOOKS[each].key)}
          isChosen={each === state}
          onPress={() => onChange({ section, state: each })}
        />
      ))}
    </>
  );
  if (hasSideColumn) return <View style={styles.column}>{choices}</View>;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={styles.row}
      contentContainerStyle={styles.rowContent}
    >
      {choices}
    </ScrollView>
  );
}

type ChoiceProps = { label: string; state?: TableState; isChosen: boolean; onPress: () => void };

function Choice({ label, state, isChosen, onPress }: ChoiceProps) {
  const hasSideColumn = useHasSideColumn();
  return (
    <TouchableOpacity
      accessibilityRole="button"
      aria-pressed={isChosen}
      activeOpacity={0.8}
      onPress={onPress}
      style={[styles.choice, hasSideColumn ? styles.tall : styles.chip, isChosen && styles.chosen]}
    >
      {state ? (
        <View style={isChosen && styles.ring}>
          <TableStateDot state={state} />
        </View>
      ) : null}
      <AppText
        weight="semibold"
        size={hasSideColumn ? 16 : 15}
        color={isChosen ? colors.white : colors.navy}
      >
        {label}
      </AppText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  column: { gap: 4 },
  line: { height: 1, marginVertical: 12, backgroundColor: colors.line },
  row: { flexGrow: 0 },
  rowContent: { alignItems: "center", gap: 2, height: 52, paddingHorizontal: 8 },
  upright: { width: 1, height: 28, marginHorizontal: 8, backgroundColor: colors.stroke },
  choice: { flexDirection: "row", alignItems: "center", gap: 10 },
  tall: { height: 48, paddingHorizontal: 14, borderRadius: radius.lg },
  chip: { gap: 7, height: 44, paddingHorizontal: 15, borderRadius: radius.pill },
  chosen: { backgroundColor: colors.navy },
  // The dot of merged tables is as navy as the chosen button. The white ring sets it apart.
  ring: { margin: -2, borderWidth: 2, borderColor: colors.white, borderRadius: 7 },
});
