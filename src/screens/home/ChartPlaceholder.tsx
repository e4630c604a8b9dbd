import { StyleSheet, View } from "react-native";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { colors, radius } from "../../ui/theme";

const DAYS = [0, 1, 2, 3, 4, 5, 6];

/** A grey chart without figures, shown while the data are loading. */
export function ChartPlaceholder({ kind }: { kind: "bars" | "ring" }) {
  if (kind === "ring") {
    return (
      <View style={styles.row}>
        <View style={styles.ring} />
        <View style={styles.legend}>
          <LoadingPlaceholder width="70%" height={10} />
          <LoadingPlaceholder width="90%" height={10} />
          <LoadingPlaceholder width="60%" height={10} />
        </View>
      </View>
    );
  }
  return (
    <View style={styles.columns}>
      {DAYS.map((day) => (
        <View key={day} style={styles.column}>
          <LoadingPlaceholder width="60%" height={10} />
          <View style={styles.track} />
          <LoadingPlaceholder width="70%" height={10} />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 16 },
  ring: { width: 148, height: 148, borderRadius: 74, borderWidth: 31, borderColor: colors.line },
  legend: { flex: 1, gap: 22 },
  columns: { flexDirection: "row", gap: 6 },
  column: { flex: 1, alignItems: "center", gap: 10, paddingVertical: 2 },
  track: { width: "100%", height: 104, borderRadius: radius.xs, backgroundColor: colors.bg },
});
