import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { Check, ChevronRight, CircleAlert, type Icon, Info } from "./icons";
import { colors, radius } from "./theme";

const tones = {
  amber: { ground: colors.paleAmber, ink: colors.text, sign: colors.text, icon: Info },
  green: { ground: colors.paleGreen, ink: colors.greenDark, sign: colors.greenDark, icon: Check },
  red: { ground: colors.paleRed, ink: colors.text, sign: colors.red, icon: CircleAlert },
  /**
   * For a notice that leads to the next step, for example to the sync screen when the device can't
   * take payments.
   */
  next: { ground: colors.orange, ink: colors.navyDark, sign: colors.navyDark, icon: CircleAlert },
} as const;

type NoticeBandProps = {
  text: string;
  tone?: keyof typeof tones;
  icon?: Icon;
  onPress?: () => void;
  /** Without rounded corners, for a band that is as wide as its surroundings. */
  isFlat?: boolean;
  style?: StyleProp<ViewStyle>;
};

/**
 * A line with a notice: what has just happened, or what prevents the next step. It is a button if
 * `onPress` is set.
 */
export function NoticeBand(props: NoticeBandProps) {
  const { text, tone = "amber", onPress, isFlat, style } = props;
  const { ground, ink, sign, icon } = tones[tone];
  const Sign = props.icon ?? icon;
  const boxStyle = [styles.band, isFlat && styles.flat, { backgroundColor: ground }, style];
  const content = (
    <>
      <Sign color={sign} size={20} />
      <AppText weight="semibold" color={ink} style={styles.text}>
        {text}
      </AppText>
    </>
  );
  if (!onPress) {
    return (
      <View accessibilityRole={tone === "red" ? "alert" : undefined} style={boxStyle}>
        {content}
      </View>
    );
  }
  return (
    <TouchableOpacity accessibilityRole="button" onPress={onPress} style={boxStyle}>
      {content}
      {text.includes("→") ? null : <ChevronRight color={sign} size={20} />}
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  band: {
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    minHeight: 36,
    paddingVertical: 8,
    paddingHorizontal: 14,
    borderRadius: radius.lg,
  },
  flat: { minHeight: 48, paddingHorizontal: 16, borderRadius: 0 },
  text: { flex: 1, lineHeight: 20 },
});
