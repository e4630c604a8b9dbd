import { StyleSheet, TouchableOpacity } from "react-native";
import { AppText } from "../../ui/AppText";
import type { Icon } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";

type ToolButtonProps = {
  title: string;
  /** A sign in place of the title. */
  icon?: Icon;
  /** Stands behind the title. */
  after?: Icon;
  /** Something is applied with it. */
  isOn?: boolean;
  onPress: () => void;
};

export function ToolButton({ title, icon: Sign, after: After, isOn, onPress }: ToolButtonProps) {
  const ink = isOn ? colors.greenDark : colors.navy;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel={Sign ? title : undefined}
      onPress={onPress}
      style={[styles.button, Sign && styles.square, isOn && styles.on]}
    >
      {Sign ? (
        <Sign size={20} color={ink} />
      ) : (
        <AppText weight="semibold" size={15} color={ink} numberOfLines={1}>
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
  square: { width: 48, paddingHorizontal: 0 },
  on: { borderColor: colors.greenDark, backgroundColor: colors.paleGreen },
});
