/*
 * Renders a centred, coloured strip of text for a promotion, with the translated words before and
 * after `text` joined to it as they are, so any spaces between them must come from the
 * translations.
 */
import { StyleSheet } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useWallLayout } from "./useWallLayout";

export function PromotionBand({ text }: { text: string }) {
  const { t } = useLang();
  const { size } = useWallLayout();
  return (
    <AppText
      weight="semibold"
      size={size(24, 15)}
      style={[styles.band, { paddingVertical: size(12, 10) }]}
    >
      {t("disp_promo_pre") + text + t("disp_promo_post")}
    </AppText>
  );
}

const styles = StyleSheet.create({
  band: {
    paddingHorizontal: 16,
    textAlign: "center",
    backgroundColor: colors.paleOrange,
  },
});
