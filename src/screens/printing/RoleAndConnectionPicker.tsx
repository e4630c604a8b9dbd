/*
 * Draws two segmented controls that share a row where there is room. They hold no state: the
 * chosen values come in as props, and a press goes out through `onChoose`.
 */
import { StyleSheet, View } from "react-native";
import {
  type PrinterStation,
  roleLabel,
  STATION_CONNECTIONS,
  STATION_ROLES,
} from "../../shop/printing/station";
import { SegmentedControl } from "../../ui/ChoiceChips";

type RoleAndConnectionPickerProps = Pick<PrinterStation, "role" | "conn"> & {
  /**
   * Carries only the field that was pressed, so a parent that merges it into the station leaves
   * the other one as it was.
   */
  onChoose: (fields: Partial<Pick<PrinterStation, "role" | "conn">>) => void;
};

/** Lets the user choose a printer's role, such as kitchen, and its connection. */
export function RoleAndConnectionPicker({ role, conn, onChoose }: RoleAndConnectionPickerProps) {
  return (
    <View style={styles.choices}>
      <View style={styles.roles}>
        <SegmentedControl
          choices={STATION_ROLES}
          labelOf={roleLabel}
          chosen={role}
          onChoose={(next) => onChoose({ role: next })}
        />
      </View>
      <View style={styles.connections}>
        <SegmentedControl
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
 * Both groups fit in one row from 280 + 8 + 225 = 513 upwards. On less width, the connections wrap
 * below the roles.
 */
const styles = StyleSheet.create({
  choices: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  // Wide enough for their texts.
  roles: { flex: 5, minWidth: 280 },
  connections: { flex: 4, minWidth: 225 },
});
