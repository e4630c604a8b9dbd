import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { colors, radius } from "./theme";

type SwitchRowProps = {
  label: string;
  detail?: string;
  on: boolean;
  disabled?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
};

/** Something that is on or off. The whole row can be pressed. */
export function SwitchRow({ label, detail, on, disabled, onPress, style }: SwitchRowProps) {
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
      <View style={styles.words}>
        <AppText size={15} style={styles.line}>
          {label}
        </AppText>
        {detail ? (
          <AppText size={13} color={colors.muted} style={styles.line}>
            {detail}
          </AppText>
        ) : null}
      </View>
      <View style={[styles.track, on && styles.trackOn]}>
        <View style={styles.knob} />
      </View>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 48 },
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
