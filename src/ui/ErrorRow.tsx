import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { CircleAlert } from "./icons";
import { colors, radius } from "./theme";

/** What went wrong, where the user is looking; screen readers say it at once. */
export function ErrorRow({ text, style }: { text: string; style?: StyleProp<ViewStyle> }) {
  return (
    <View accessibilityRole="alert" style={[styles.row, style]}>
      <CircleAlert color={colors.red} size={20} />
      <AppText weight="medium" color={colors.red} style={styles.text}>
        {text}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    padding: 12,
    borderRadius: radius.lg,
    backgroundColor: colors.paleRed,
  },
  text: { flex: 1, lineHeight: 20 },
});
