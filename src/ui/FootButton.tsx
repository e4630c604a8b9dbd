import { StyleSheet, TouchableOpacity } from "react-native";
import { AppText } from "./AppText";
import type { Icon } from "./icons";
import { colors, radius } from "./theme";

type FootButtonProps = { icon: Icon; title: string; onPress: () => void; isBroad?: boolean };

/** A small square beside the next step, in the foot of a screen. */
export function FootButton({ icon: Sign, title, onPress, isBroad }: FootButtonProps) {
  return (
    <TouchableOpacity
      accessibilityRole="button"
      onPress={onPress}
      style={[styles.button, isBroad && styles.broad]}
    >
      <Sign size={20} color={colors.white} />
      <AppText weight="semibold" size={12} color={colors.white} style={styles.title}>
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
