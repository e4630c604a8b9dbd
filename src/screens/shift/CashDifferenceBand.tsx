import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { AppText } from "../../ui/AppText";
import { ArrowDown, ArrowUp, Check } from "../../ui/icons";
import { MoneyText } from "../../ui/Money";
import { colors, radius, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

const looks = {
  ok: { ground: colors.paleGreen, sign: colors.greenDark, icon: Check },
  over: { ground: colors.paleBlue, sign: colors.blue, icon: ArrowUp },
  short: { ground: colors.paleRed, sign: colors.red, icon: ArrowDown },
} as const;

const kindOf = (difference: number) =>
  difference === 0 ? "ok" : difference > 0 ? "over" : "short";

/** Returns a text such as "Cash Short: Rp 5.000". */
export function cashDifferenceText(difference: number): string {
  const kind = kindOf(difference);
  const text = tr(`shf_diff_${kind}`);
  return kind === "ok"
    ? fillPlaceholders(text, { z: rp(0) })
    : `${text}: ${rp(Math.abs(difference))}`;
}

type CashDifferenceBandProps = { difference: number; isFlat: boolean };

/** Shows whether the drawer holds the expected cash, more, or less. */
export function CashDifferenceBand({ difference, isFlat }: CashDifferenceBandProps) {
  const { t } = useLang();
  const kind = kindOf(difference);
  const { ground, sign, icon: Sign } = looks[kind];
  return (
    <View
      accessibilityLiveRegion="polite"
      style={[styles.band, isFlat && styles.flat, { backgroundColor: ground }]}
    >
      <Sign size={24} color={sign} />
      <View style={styles.words}>
        <MoneyText weight="bold" size={17} text={cashDifferenceText(difference)} />
        <AppText size={13} style={styles.advice}>
          {t(`shf_diff_${kind}_sub`)}
        </AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  band: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingVertical: 10,
    paddingHorizontal: 14,
    borderRadius: radius.lg,
  },
  flat: { paddingHorizontal: 20, borderRadius: 0 },
  words: { flex: 1, gap: 2 },
  advice: { lineHeight: 17 },
});
