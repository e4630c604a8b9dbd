import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { colors, radius } from "./theme";

type SwitchRowProps = {
  label: string;
  detail?: string;
  /** Makes the row look like the `LinkRow`s around it. */
  isMenuRow?: boolean;
  on: boolean;
  disabled?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
};

/** A row with a switch. The whole row can be pressed. */
export function SwitchRow(props: SwitchRowProps) {
  const { label, detail, isMenuRow, on, disabled, onPress, style } = props;
  return (
    <TouchableOpacity
      accessibilityRole="switch"
      accessibilityLabel={label}
      aria-checked={on}
      activeOpacity={0.7}
      disabled={disabled}
      onPress={onPress}
      style={[styles.row, isMenuRow && styles.menuRow, style]}
    >
      <View style={styles.words}>
        {isMenuRow ? (
          <AppText weight="semibold" size={16} color={colors.navy}>
            {label}
          </AppText>
        ) : (
          <AppText size={15} style={styles.line}>
            {label}
          </AppText>
        )}
        {detail ? (
          <AppText size={13} color={colors.muted} style={isMenuRow ? undefined : styles.line}>
            {detail}
          </AppText>
        ) : null}
      </View>
      <Track on={on} />
    </TouchableOpacity>
  );
}

/** A switch without a row. Use it beside something that can be pressed itself. */
export function Toggle({
  label,
  on,
  onPress,
}: {
  label: string;
  on: boolean;
  onPress: () => void;
}) {
  return (
    <TouchableOpacity
      accessibilityRole="switch"
      accessibilityLabel={label}
      aria-checked={on}
      activeOpacity={0.7}
      hitSlop={10}
      onPress={onPress}
    >
      <Track on={on} />
    </TouchableOpacity>
  );
}

function Track({ on }: { on: boolean }) {
  return (
    <View style={[styles.track, on && styles.trackOn]}>
      <View style={styles.knob} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 48 },
  menuRow: { minHeight: 52, paddingVertical: 6 },
  words: { flex: 1 },
  line: { lineHeight: 20 },
  track: {
    width: 52,
    height: 32,
    padding: 3,
    alignItems: "flex-start",
    borderRadius: radius.pill,
    backgroundColor: colors.faint,
  },
  trackOn: { alignItems: "flex-end", backgroundColor: colors.navy },
  knob: { width: 26, height: 26, borderRadius: radius.pill, backgroundColor: colors.white },
});
