import { StyleSheet } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** What the shop takes off at the moment, in one line. */
export function PromotionBand({ text }: { text: string }) {
  const { t } = useLang();
  const wide = useIsWide();
  return (
    <AppText weight="semibold" size={wide ? 24 : 15} style={[styles.band, wide && styles.wide]}>
      {t("disp_promo_pre") + text + t("disp_promo_post")}
    </AppText>
  );
}

const styles = StyleSheet.create({
  band: {
    paddingHorizontal: 16,
    paddingVertical: 10,
    textAlign: "center",
    backgroundColor: colors.paleOrange,
  },
  wide: { paddingHorizontal: 32, paddingVertical: 12 },
});
