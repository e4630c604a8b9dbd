import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { colors, radius } from "./theme";

type SwitchRowProps = {
  label: string;
  on: boolean;
  disabled?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
};

/** Something that is on or off. The whole row can be pressed. */
export function SwitchRow({ label, on, disabled, onPress, style }: SwitchRowProps) {
  return (
    <TouchableOpacity
      accessibilityRole="switch"
      accessibilityLabel={label}
      aria-checked={on}
      activeOpacity={0.7}
      disabled={disabled}
      onPress={onPress}
      style={[styles.row, style]}
    >
      <AppText size={15} style={styles.label}>
        {label}
      </AppText>
      <View style={[styles.track, on && styles.trackOn]}>
        <View style={styles.knob} />
      </View>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 48 },
  label: { flex: 1, lineHeight: 20 },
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
