import { StyleSheet, TouchableOpacity } from "react-native";
import { AppText } from "./AppText";
import type { Icon } from "./icons";
import { colors, radius } from "./theme";

type FootButtonProps = {
  icon: Icon;
  title: string;
  onPress: () => void;
  disabled?: boolean;
  isBroad?: boolean;
};

/** A small square button with an icon, beside the next step in a screen's foot. */
export function FootButton({
  icon: Sign,
  title,
  onPress,
  disabled = false,
  isBroad,
}: FootButtonProps) {
  const ink = disabled ? colors.navyTint : colors.white;
  return (
    <TouchableOpacity
      accessibilityRole="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, isBroad && styles.broad]}
    >
      <Sign size={20} color={ink} />
      <AppText weight="semibold" size={12} color={ink} style={styles.title}>
        {title}
      </AppText>
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  button: {
    alignItems: "center",
    justifyContent: "center",
    gap: 3,
    width: 64,
    height: 64,
    borderRadius: radius.input,
    borderWidth: 1,
    borderColor: `${colors.navyTint}66`,
  },
  broad: { width: 88 },
  title: { lineHeight: 14, textAlign: "center" },
});
