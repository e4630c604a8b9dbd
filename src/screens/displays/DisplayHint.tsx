/*
 * Renders one translated line of small text with more padding on wide screens. The caller can
 * replace the muted colour, as `PaidView` does with white on its green ground.
 */
import { StyleSheet } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** What a second screen on the same device would need. */
export function DisplayHint({ color = colors.muted }: { color?: string }) {
  const { t } = useLang();
  const wide = useIsWide();
  return (
    <AppText size={13} color={color} style={wide ? styles.wide : styles.hint}>
      {t("disp_hint")}
    </AppText>
  );
}

const styles = StyleSheet.create({
  hint: { paddingHorizontal: 16, paddingVertical: 8 },
  wide: { paddingHorizontal: 32, paddingVertical: 12 },
});
