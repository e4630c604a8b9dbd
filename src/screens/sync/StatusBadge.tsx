import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, radius } from "../../ui/theme";

const looks = {
  good: { ground: colors.paleGreen, ink: colors.greenDark },
  info: { ground: colors.paleBlue, ink: colors.blueDark },
  waiting: { ground: colors.paleAmber, ink: colors.amberDark },
  bad: { ground: colors.paleRed, ink: colors.red },
};

/** A short status on a coloured ground. */
export function StatusBadge({ text, tone }: { text: string; tone: keyof typeof looks }) {
  const { ground, ink } = looks[tone];
  return (
    <View style={[styles.badge, { backgroundColor: ground }]}>
      <AppText weight="bold" size={12} color={ink}>
        {text}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: { paddingVertical: 4, paddingHorizontal: 10, borderRadius: radius.pill },
});
