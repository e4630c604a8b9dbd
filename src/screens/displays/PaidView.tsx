/*
 * Draws a centred page of thanks in white on green, from the total and the callback it is given.
 * It keeps no state, and leaving the page is up to whoever passes `onBack`.
 */
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Check } from "../../ui/icons";
import { Money } from "../../ui/Money";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { DisplayHint } from "./DisplayHint";

/** How the display thanks a guest, for staff who try it out. It books nothing. */
export function PaidView({ total, onBack }: { total: number; onBack: () => void }) {
  const { t } = useLang();
  // One flag switches all text sizes together, for example the amount between 88 and 40, so the
  // order of importance stays the same on both kinds of screen.
  const wide = useIsWide();
  return (
    <View style={styles.view}>
      <View style={styles.mark}>
        <Check size={56} color={colors.greenDark} />
      </View>
      <AppText weight="bold" size={wide ? 44 : 24} color={colors.white} style={styles.words}>
        {t("disp_pay_ok")}
      </AppText>
      <Money weight="bold" size={wide ? 88 : 40} color={colors.white} amount={total} />
      <AppText weight="semibold" size={wide ? 28 : 17} color={colors.white}>
        {t("disp_cash_line")}
      </AppText>
      <AppText size={wide ? 28 : 16} color={colors.white} style={styles.words}>
        {t("disp_thanks")}
      </AppText>
      <AppButton
        variant="secondary"
        fullWidth={false}
        title={t("disp_back_queue")}
        onPress={onBack}
        style={styles.back}
      />
      <DisplayHint color={colors.white} />
    </View>
  );
}

/**
 * `flex: 1` makes the green fill the space the parent gives. The mark is a circle because its
 * sides are equal and its radius is that of a pill; the icon of 56 in a box of 96 leaves 20 on
 * each side.
 */
const styles = StyleSheet.create({
  view: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: 16,
    padding: 24,
    backgroundColor: colors.greenDark,
  },
  mark: {
    width: 96,
    height: 96,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    backgroundColor: colors.white,
  },
  words: { textAlign: "center" },
  back: { marginTop: 8, paddingHorizontal: 32 },
});
