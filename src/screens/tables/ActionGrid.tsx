import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import type { Icon } from "../../ui/icons";
import { colors, radius, useIsWide } from "../../ui/theme";

type Action = { icon: Icon; title: string; onPress: () => void };

/**
 * The buttons for a table's actions. `false` leaves out a button, and the others in its row share
 * the width.
 */
export function ActionGrid({ rows }: { rows: readonly (readonly (Action | false)[])[] }) {
  const height = useIsWide() ? 64 : 56;
  return (
    <View style={styles.grid}>
      {rows.map((row, rowIndex) =>
        row.some(Boolean) ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: places never move
          <View key={rowIndex} style={[styles.row, { height }]}>
            {row.map((action, actionIndex) =>
              // biome-ignore lint/suspicious/noArrayIndexKey: places never move
              action ? <ActionButton key={actionIndex} {...action} /> : null,
            )}
          </View>
        ) : null,
      )}
    </View>
  );
}

function ActionButton({ icon: Sign, title, onPress }: Action) {
  return (
    <TouchableOpacity
      accessibilityRole="button"
      activeOpacity={0.8}
      onPress={onPress}
      style={styles.button}
    >
      <Sign size={22} color={colors.navy} />
      <AppText weight="semibold" size={16} color={colors.navy} style={styles.title}>
        {title}
      </AppText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  // At the bottom of the sheet, near the thumb.
  grid: { gap: 8, marginTop: "auto", paddingTop: 16 },
  row: { flexDirection: "row", gap: 8 },
  button: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingHorizontal: 14,
    borderRadius: radius.input,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  title: { flex: 1, lineHeight: 20 },
});
