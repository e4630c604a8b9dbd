import { type StyleProp, StyleSheet, TouchableOpacity, type ViewStyle } from "react-native";
import { AppText } from "../../ui/AppText";
import type { Icon } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";

type ToolButtonProps = {
  title: string;
  /** Shown in place of the title. */
  icon?: Icon;
  /** Shown after the title. */
  after?: Icon;
  /** Highlights the button, for example while a voucher is on the bill. */
  isOn?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
};

export function ToolButton(props: ToolButtonProps) {
  const { title, icon: Sign, after: After, isOn, onPress, style } = props;
  const ink = isOn ? colors.greenDark : colors.navy;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel={Sign ? title : undefined}
      onPress={onPress}
      style={[styles.button, Sign && styles.square, isOn && styles.on, style]}
    >
      {Sign ? (
        <Sign size={20} color={ink} />
      ) : (
        <AppText weight="semibold" size={15} color={ink} numberOfLines={2} style={styles.title}>
          {title}
        </AppText>
      )}
      {After ? <After size={18} color={ink} /> : null}
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
    height: 48,
    paddingHorizontal: 14,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  title: { lineHeight: 18, textAlign: "center" },
  square: { width: 48, paddingHorizontal: 0 },
  on: { borderColor: colors.greenDark, backgroundColor: colors.paleGreen },
});
