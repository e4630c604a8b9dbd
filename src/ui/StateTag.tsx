import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import type { Icon } from "./icons";
import { colors, radius } from "./theme";

const tones = {
  ok: { ink: colors.greenDark, ground: colors.paleGreen, frame: colors.paleGreen },
  no: { ink: colors.red, ground: colors.card, frame: colors.red },
  part: { ink: colors.text, ground: colors.paleAmber, frame: colors.amber },
  info: { ink: colors.blueDark, ground: colors.paleBlue, frame: colors.paleBlue },
  navy: { ink: colors.navyDark, ground: colors.navyTint, frame: colors.navyTint },
  amber: { ink: colors.text, ground: colors.paleAmber, frame: colors.paleAmber },
  plain: { ink: colors.muted, ground: colors.bg, frame: colors.bg },
  orange: { ink: colors.text, ground: colors.paleOrange, frame: colors.paleOrange },
} as const;

type StateTagProps = { text: string; tone: keyof typeof tones; icon?: Icon };

/** A small coloured label with the state or kind of something, such as "Paid". */
export function StateTag({ text, tone, icon: Sign }: StateTagProps) {
  const { ink, ground, frame } = tones[tone];
  return (
    <View style={[styles.tag, { backgroundColor: ground, borderColor: frame }]}>
      {Sign ? <Sign size={14} color={ink} /> : null}
      <AppText weight="semibold" size={13} color={ink}>
        {text}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  tag: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    height: 24,
    paddingHorizontal: 7,
    borderWidth: 1,
    borderRadius: radius.xs,
  },
});
