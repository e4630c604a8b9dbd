import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Check } from "../../ui/icons";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SECOND_TAP_MS, useSettled } from "../../ui/useSettled";

type VoidBandProps = { texts: readonly string[]; onSeen: () => void };

/** What the cook must stop making. It stays until somebody has seen it. */
export function VoidBand({ texts, onSeen }: VoidBandProps) {
  const { t } = useLang();
  const wide = useIsWide();
  // A tap that was meant for a ticket hasn't seen it.
  const isSettled = useSettled(texts, [], SECOND_TAP_MS);
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLiveRegion="assertive"
      disabled={!isSettled}
      onPress={onSeen}
      style={[styles.band, wide && styles.wide]}
    >
      <View style={styles.texts}>
        {texts.map((text) => (
          <AppText key={text} weight="bold" size={wide ? 32 : 18} color={colors.white}>
            {`${t("hist_st_void")}: ${text}`}
          </AppText>
        ))}
      </View>
      <Check size={wide ? 36 : 24} color={colors.white} />
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  band: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 48,
    paddingVertical: 8,
    paddingHorizontal: 16,
    backgroundColor: colors.red,
  },
  wide: { minHeight: 64, paddingHorizontal: 24 },
  texts: { flex: 1 },
});
