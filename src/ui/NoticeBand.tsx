import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from "react-native";
import { AppText } from "./AppText";
import { Check, ChevronRight, CircleAlert, type Icon, Info } from "./icons";
import { colors, radius } from "./theme";

const tones = {
  amber: { ground: colors.paleAmber, ink: colors.text, sign: colors.text, icon: Info },
  green: { ground: colors.paleGreen, ink: colors.greenDark, sign: colors.greenDark, icon: Check },
  red: { ground: colors.paleRed, ink: colors.text, sign: colors.red, icon: CircleAlert },
  /** The way out of a block. */
  next: { ground: colors.orange, ink: colors.navyDark, sign: colors.navyDark, icon: CircleAlert },
} as const;

type NoticeBandProps = {
  text: string;
  tone?: keyof typeof tones;
  icon?: Icon;
  onPress?: () => void;
  /** From edge to edge, on the border of another part. */
  isFlat?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** A line about what has just happened or stands in the way. */
export function NoticeBand(props: NoticeBandProps) {
  const { text, tone = "amber", onPress, isFlat, style } = props;
  const { ground, ink, sign, icon } = tones[tone];
  const Sign = props.icon ?? icon;
  const box = [styles.band, isFlat && styles.flat, { backgroundColor: ground }, style];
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
      <View accessibilityRole={tone === "red" ? "alert" : undefined} style={box}>
        {content}
      </View>
    );
  }
  return (
    <TouchableOpacity accessibilityRole="button" onPress={onPress} style={box}>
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
