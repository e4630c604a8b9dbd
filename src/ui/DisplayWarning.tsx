import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import { type Icon, WifiOff } from "./icons";
import { colors, useIsWide } from "./theme";

type DisplayWarningProps = {
  text: string;
  /** A short text at the end of the line, for example how old the shown data are. */
  age?: string;
  icon?: Icon;
};

/**
 * A warning on a display, for example that its data may be outdated. It is large enough to be read
 * on a display that hangs on the wall.
 */
export function DisplayWarning({ text, age, icon: Sign = WifiOff }: DisplayWarningProps) {
  const wide = useIsWide();
  const size = wide ? 24 : 15;
  return (
    <View accessibilityRole="alert" style={[styles.band, wide && styles.wide]}>
      <Sign size={wide ? 30 : 20} color={colors.text} />
      <AppText weight="semibold" size={size} color={colors.text} style={styles.text}>
        {text}
      </AppText>
      {age ? (
        <AppText weight="semibold" size={size} color={colors.text}>
          {age}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  band: {
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    minHeight: 44,
    paddingVertical: 6,
    paddingHorizontal: 16,
    backgroundColor: colors.paleAmber,
  },
  wide: { gap: 12, minHeight: 48, paddingHorizontal: 32 },
  text: { flex: 1 },
});
