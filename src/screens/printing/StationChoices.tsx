/*
 * Draws a station's role and connection as two `Segments` controls, stacked on a narrow screen and
 * side by side on a wide one. The chosen values belong to the parent, which hears of a press
 * through `onChoose`.
 */
import { StyleSheet, View } from "react-native";
import {
  type PrinterStation,
  roleLabel,
  STATION_CONNECTIONS,
  STATION_ROLES,
} from "../../shop/printing/station";
import { Segments } from "../../ui/ChoiceChips";
import { useIsWide } from "../../ui/theme";

type StationChoicesProps = Pick<PrinterStation, "role" | "conn"> & {
  onChoose: (fields: Partial<Pick<PrinterStation, "role" | "conn">>) => void;
};

/** What a printer is for, and how it is reached. */
export function StationChoices({ role, conn, onChoose }: StationChoicesProps) {
  // When this is false, the row and flex styles drop out, and the two blocks stack at full width.
  const wide = useIsWide();
  return (
    <View style={[styles.choices, wide && styles.wide]}>
      <View style={wide && styles.roles}>
        <Segments
          choices={STATION_ROLES}
          labelOf={roleLabel}
          chosen={role}
          onChoose={(next) => onChoose({ role: next })}
        />
      </View>
      <View style={wide && styles.connections}>
        <Segments
          choices={STATION_CONNECTIONS}
          labelOf={(each) => each}
          chosen={conn}
          onChoose={(next) => onChoose({ conn: next })}
        />
      </View>
    </View>
  );
}

/**
 * In a row, the width without the gap is split 5 to 4: of 908, the roles get 500 and the
 * connections 400.
 */
const styles = StyleSheet.create({
  choices: { gap: 8 },
  wide: { flexDirection: "row" },
  roles: { flex: 5 },
  connections: { flex: 4 },
});
